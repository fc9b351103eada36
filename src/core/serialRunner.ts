export interface SerialRunner<FullResult = void> {
  /** Starts the task when all earlier ones have ended, however they ended. */
  run<Result>(task: () => Promise<Result>): Promise<Result>;
  /** Like `run`, but joins a full run that is still waiting: that one will see everything this one would. */
  runFull(task: () => Promise<FullResult>): Promise<FullResult>;
}

export function createSerialRunner<FullResult = void>(): SerialRunner<FullResult> {
  let last: Promise<unknown> = Promise.resolve();
  let waitingFullRun: Promise<FullResult> | null = null;

  function run<Result>(task: () => Promise<Result>): Promise<Result> {
    const result = last.then(task);
    last = result.catch(() => undefined);
    return result;
  }

  return {
    run,
    runFull(task) {
      waitingFullRun ??= run(() => {
        waitingFullRun = null;
        return task();
      });
      return waitingFullRun;
    },
  };
}

/** Tasks of one subject run one after the other, however they end, and beside those of any other subject. */
export function createTurnsBySubject<Subject = string>() {
  const lastOf = new Map<Subject, Promise<unknown>>();
  return <Result>(subject: Subject, task: () => Promise<Result>): Promise<Result> => {
    const result = Promise.resolve(lastOf.get(subject)).then(task);
    const leave = () => lastOf.get(subject) === end && lastOf.delete(subject);
    const end: Promise<unknown> = result.then(leave, leave);
    lastOf.set(subject, end);
    return result;
  };
}
