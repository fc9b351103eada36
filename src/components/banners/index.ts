export { NotifierHost } from './NotifierHost';
