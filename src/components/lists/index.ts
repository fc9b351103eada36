export { ScrollArea } from './ScrollArea';
export { SectionList } from './SectionList';
export { VirtualList } from './VirtualList';
export type { ListHandle } from './VirtualRows';
