export { AnimationView } from './AnimationView';
export {
  AnimatedFileText,
  AnimatedFolderKanban,
  AnimatedMonitorCog,
  AnimatedUserRoundCog,
} from './animatedIcons';
