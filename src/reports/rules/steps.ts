/** Work that can be put down after each short step. */
export type Steps<Result> = Generator<void, Result, void>;

/** Records in order of time, a few at once. Each piece may be read only when it is asked for. */
export type Pieces<Record> = Iterable<readonly Record[]>;

/** One pass over the records, a step for each piece. */
export function* passOver<Record>(pieces: Pieces<Record>, take: (record: Record) => void): Steps<void> {
  for (const piece of pieces) {
    for (const record of piece) take(record);
    yield;
  }
}

/** All steps at once, where no screen waits. */
export function finish<Result>(steps: Steps<Result>): Result {
  for (;;) {
    const step = steps.next();
    if (step.done) return step.value;
  }
}

export type ResultOf<Compute extends (...args: never[]) => Steps<unknown>> =
  ReturnType<Compute> extends Steps<infer Result> ? Result : never;
