export { AnimationView, type AnimationViewProps } from './AnimationView';
export {
  AnimatedFileText,
  AnimatedFolderKanban,
  type AnimatedIconProps,
  AnimatedMonitorCog,
  AnimatedUserRoundCog,
} from './animatedIcons';
