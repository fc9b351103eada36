/*
 * Draws outline icons whose moving parts are posed frame by frame without rendering React again.
 * The exported icons only bind their data to one shared component. Its markup shows the pose at
 * progress 0, and an effect then writes later poses straight into the paths' styles while the icon
 * is in sight.
 */
import { useEffect, useRef } from 'react';
import {
  type AnimatedIconData,
  FILE_TEXT_ICON,
  FOLDER_KANBAN_ICON,
  ICON_GRID,
  MONITOR_COG_ICON,
  USER_ROUND_COG_ICON,
} from '@/resources/icons';
import { useLoopProgress } from './useLoopProgress';
import { usePrefersStillness } from './usePrefersStillness';
import { watchSight } from './watchSight';

interface AnimatedIconProps {
  size?: number;
  color?: string;
  /** In units of the icon's grid. */
  strokeWidth?: number;
  /** Of one cycle, in milliseconds. */
  duration?: number;
  animate?: boolean;
  opacity?: number;
}

function AnimatedIcon({ icon, ...props }: AnimatedIconProps & { icon: AnimatedIconData }) {
  const { size = 120, color = '#4A4A4A', strokeWidth = 1.5, duration = icon.duration, animate = true, opacity } = props;
  const drawing = useRef<SVGSVGElement>(null);
  const prefersStillness = usePrefersStillness();
  // Changes identity with the duration or with whether motion is wanted, which restarts the effect
  // below. Without motion it still poses the parts once, at 0.
  const followProgress = useLoopProgress(duration, animate && !prefersStillness);

  useEffect(() => {
    if (!drawing.current) return;
    // The outline lies outside the group, so the index of a path here matches its index in
    // `movingParts`.
    const parts = drawing.current.querySelectorAll<SVGPathElement>('g > path');
    const pose = (progress: number) => {
      for (const [index, part] of parts.entries()) {
        Object.assign(part.style, icon.movingParts[index]?.poseAt(progress, strokeWidth));
      }
    };
    let stopMoving: (() => void) | undefined;
    const stopWatching = watchSight(drawing.current, (isInSight) => {
      // Sight can be reported again without a change, and a loop left running would go on beside
      // the new one.
      stopMoving?.();
      stopMoving = isInSight ? followProgress(pose) : undefined;
    });
    return () => {
      // Watching ends first, so that no late report starts another loop. The parts then go back to
      // the pose that the markup gives them.
      stopWatching();
      stopMoving?.();
      pose(0);
    };
  }, [icon, strokeWidth, followProgress]);

  return (
    <svg
      ref={drawing}
      aria-hidden="true"
      viewBox={`0 0 ${ICON_GRID} ${ICON_GRID}`}
      width={size}
      height={size}
      fill="none"
      strokeWidth={strokeWidth}
      strokeLinecap="round"
      strokeLinejoin="round"
      style={{ stroke: color, opacity, pointerEvents: 'none' }}
    >
      <path d={icon.outline} />
      <g>
        {icon.movingParts.map(({ path, poseAt }) => (
          <path key={path} d={path} style={poseAt(0, strokeWidth)} />
        ))}
      </g>
    </svg>
  );
}

export const AnimatedFileText = (props: AnimatedIconProps) => <AnimatedIcon icon={FILE_TEXT_ICON} {...props} />;
export const AnimatedFolderKanban = (props: AnimatedIconProps) => <AnimatedIcon icon={FOLDER_KANBAN_ICON} {...props} />;
export const AnimatedMonitorCog = (props: AnimatedIconProps) => <AnimatedIcon icon={MONITOR_COG_ICON} {...props} />;
export const AnimatedUserRoundCog = (props: AnimatedIconProps) => (
  <AnimatedIcon icon={USER_ROUND_COG_ICON} {...props} />
);
