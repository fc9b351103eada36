/** Tasks of one subject run one after the other, and beside those of any other. A task handles its own failures. */
export function createTurnsBySubject() {
  const lastOf = new Map<string, Promise<unknown>>();
  return (subject: string, task: () => Promise<unknown>): void => {
    const turn = (lastOf.get(subject) ?? Promise.resolve()).then(task).finally(() => {
      if (lastOf.get(subject) === turn) lastOf.delete(subject);
    });
    lastOf.set(subject, turn);
  };
}
