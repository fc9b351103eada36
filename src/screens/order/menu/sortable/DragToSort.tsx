/*
 * Adapts dnd-kit to lists that scroll and render just part of their entries. DragToSort owns the
 * drag: it remembers the lifted id, draws a copy of that entry in an overlay and reports a drop as
 * a pair of ids. SortableEntry wraps one entry and has to be rendered within DragToSort, whose
 * context it uses. The order itself is not changed here, so ids must come back rearranged from
 * whoever handles onDrop.
 */
import {
  closestCenter,
  DndContext,
  type DndContextProps,
  DragOverlay,
  type Modifier,
  MouseSensor,
  TouchSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { SortableContext, useSortable } from '@dnd-kit/sortable';
import { type ReactNode, useMemo, useRef, useState } from 'react';
import styles from './sortable.module.css';

const SETTLE = { duration: 300, easing: 'cubic-bezier(0.2, 0, 0, 1)' };

/** The library's own announcements are English, and would read out ids. */
const silent = () => undefined;
const ACCESSIBILITY: DndContextProps['accessibility'] = {
  announcements: { onDragStart: silent, onDragOver: silent, onDragEnd: silent, onDragCancel: silent },
};

export const upAndDown: Modifier = ({ transform }) => ({ ...transform, x: 0 });

/**
 * Moves the lifted copy so that its centre lies under the pointer, wherever the entry was gripped.
 * Without a starting event or a measured entry the movement is left as it is.
 */
export const centredOnPointer: Modifier = ({ transform, activatorEvent, draggingNodeRect: rect }) => {
  // A touch event keeps its coordinates on its touches, a mouse event on itself.
  const grip = activatorEvent instanceof TouchEvent ? activatorEvent.touches[0] : (activatorEvent as MouseEvent | null);
  if (!grip || !rect) return transform;
  // For an entry at left 100 with width 120, gripped at 110 and not yet moved, this gives 0 + 110
  // - 100 - 60 = -50. The copy then starts at 50, and its centre is at 110, under the finger.
  const x = transform.x + grip.clientX - rect.left - rect.width / 2;
  return { ...transform, x, y: transform.y + grip.clientY - rect.top - rect.height / 2 };
};

export interface DragRules {
  /** An entry lifts after `delay` ms, unless the finger has moved by `tolerance` before. */
  hold: { delay: number; tolerance: number };
  follows: Modifier[];
  /** This close to an edge, the list scrolls by itself. */
  scrollMargin: number;
}

interface DragToSortProps {
  ids: readonly string[] | undefined;
  rules: DragRules;
  /**
   * Without this function the entries cannot be lifted at all.
   */
  onDrop?: (movedId: string, targetId: string) => void;
  /** What follows the finger. It is a copy, since the entry itself may scroll out of existence. */
  renderLifted: (id: string) => ReactNode;
  /**
   * It is a function so that the content can react to a drag, for instance by turning off gestures
   * that would compete with it.
   */
  children: (isDragging: boolean) => ReactNode;
}

/** Lets the `SortableEntry`s within be dragged onto one another's places. Only those in sight need exist. */
export function DragToSort({ ids, rules, onDrop, renderLifted, children }: DragToSortProps) {
  const frame = useRef<HTMLDivElement>(null);
  // The height is measured when the drag starts, because the scroll threshold is a fraction of the
  // list's height.
  const [lifted, setLifted] = useState<{ id: string; listHeight: number }>();
  const items = useMemo(() => [...(ids ?? [])], [ids]);
  // Stays the same object while rules does, so pass a constant for rules and not a literal written
  // in the render.
  const options = useMemo(() => ({ activationConstraint: rules.hold }), [rules]);
  const sensors = useSensors(useSensor(MouseSensor, options), useSensor(TouchSensor, options));

  // A margin of 80 in a list 800 high becomes a threshold of 0.1. The horizontal threshold is 0,
  // so a drag does not scroll the list sideways. A frame without a height is counted as 1 to avoid
  // dividing by zero.
  return (
    <DndContext
      sensors={sensors}
      modifiers={rules.follows}
      collisionDetection={closestCenter}
      autoScroll={{ threshold: { x: 0, y: lifted ? rules.scrollMargin / lifted.listHeight : 0 } }}
      accessibility={ACCESSIBILITY}
      onDragStart={({ active }) => setLifted({ id: String(active.id), listHeight: frame.current?.clientHeight || 1 })}
      onDragCancel={() => setLifted(undefined)}
      onDragEnd={({ active, over }) => {
        setLifted(undefined);
        // Nothing is reported when there is no target. An entry dropped on its own place arrives
        // with the same id twice, and onDrop has to cope with that.
        if (over) onDrop?.(String(active.id), String(over.id));
      }}
    >
      <div ref={frame} className={styles.frame} data-dragging={lifted !== undefined}>
        <SortableContext items={items} disabled={!onDrop}>
          {children(lifted !== undefined)}
        </SortableContext>
      </div>
      <DragOverlay dropAnimation={SETTLE}>
        {lifted && (
          <div className={styles.lifted} inert>
            {renderLifted(lifted.id)}
          </div>
        )}
      </DragOverlay>
    </DndContext>
  );
}

/**
 * Uses just the x and y of the transform and leaves out its scale, so entries of unequal size are
 * shifted but not stretched. The listeners sit on the wrapper, which leaves the button inside as
 * the element that takes focus. The index goes to the style sheet as --place.
 */
export function SortableEntry({ id, children }: { id: string; children: ReactNode }) {
  const { setNodeRef, listeners, transform, transition, isDragging, index } = useSortable({ id });
  const style = {
    transform: transform ? `translate(${transform.x}px, ${transform.y}px)` : undefined,
    transition,
    '--place': index,
  };
  return (
    <div ref={setNodeRef} className={styles.entry} style={style} data-lifted={isDragging} {...listeners}>
      {children}
    </div>
  );
}
