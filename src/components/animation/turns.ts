export interface Performer {
  start(): void;
  stop(): void;
}

/** Lets a few perform at a time; the others wait in line. A crowd rests between turns. */
export function createTurns(atOnce: number, restMs: number) {
  const performing = new Set<Performer>();
  const waiting = new Set<Performer>();
  let rest: ReturnType<typeof setTimeout> | undefined;

  function callNext() {
    if (rest && performing.size + waiting.size > atOnce) return;
    for (const performer of waiting) {
      if (performing.size >= atOnce) return;
      waiting.delete(performer);
      performing.add(performer);
      performer.start();
    }
  }

  function join(performer: Performer) {
    if (!performing.has(performer)) waiting.add(performer);
    callNext();
  }

  function leave(performer: Performer) {
    waiting.delete(performer);
    if (performing.delete(performer)) performer.stop();
    // Later, so that a grid that leaves as a whole does not start each of its members on the way out.
    queueMicrotask(callNext);
  }

  /** Goes to the end of the line, if there is one. */
  function giveWay(performer: Performer) {
    if (waiting.size === 0 || !performing.has(performer)) return;
    leave(performer);
    waiting.add(performer);
    clearTimeout(rest);
    rest = setTimeout(() => {
      rest = undefined;
      callNext();
    }, restMs);
  }

  return { join, leave, giveWay };
}

export type Turns = ReturnType<typeof createTurns>;
