import type { Connection } from './engine/connection';

/** The one write that may be open on a connection, with the writes that joined it. */
export class Writer {
  private depth = 0;
  private undoSteps: (() => void)[] = [];
  private effects: (() => void)[] = [];
  private readonly dueEffects: (() => void)[] = [];
  private isRunningEffects = false;

  constructor(private readonly connection: Connection) {}

  get isWriting(): boolean {
    return this.depth > 0;
  }

  write<Result>(work: () => Result): Result {
    const joins = this.isWriting;
    const [undoMark, effectMark] = [this.undoSteps.length, this.effects.length];
    if (joins) this.assertWriting();
    this.connection.run(joins ? 'SAVEPOINT joined' : 'BEGIN');
    this.depth++;
    let result: Result;
    try {
      result = work();
      if (result instanceof Promise) throw new Error('A write cannot wait: its function must not be async');
      this.assertWriting();
      this.connection.run(joins ? 'RELEASE joined' : 'COMMIT');
    } catch (error) {
      this.effects.length = effectMark;
      for (const undo of this.undoSteps.splice(undoMark).reverse()) undo();
      this.rollBack(joins);
      throw error;
    } finally {
      this.depth--;
    }
    if (!joins) this.finish();
    return result;
  }

  /** Without this, changes after a disk failure that the caller caught would be stored one by one. */
  assertWriting(): void {
    if (!this.isWriting) throw new Error('Records change only inside a write');
    if (!this.connection.isInTransaction) throw new Error('The write was undone by an earlier failure');
  }

  onUndo(step: () => void): void {
    this.undoSteps.push(step);
  }

  afterCommit(effect: () => void): void {
    this.assertWriting();
    this.effects.push(effect);
  }

  private rollBack(joins: boolean): void {
    if (!this.connection.isInTransaction) return;
    for (const sql of joins ? ['ROLLBACK TO joined', 'RELEASE joined'] : ['ROLLBACK']) this.connection.run(sql);
  }

  /** Effects run in the order of their commits, also when one of them writes. */
  private finish(): void {
    this.dueEffects.push(() => this.connection.checkpointWhenIdle());
    for (const effect of this.effects) this.dueEffects.push(effect);
    this.effects = [];
    this.undoSteps = [];
    if (this.isRunningEffects) return;
    this.isRunningEffects = true;
    for (const effect of this.dueEffects) {
      try {
        effect();
      } catch (error) {
        // The write is on disk; its caller must not take it for failed.
        console.error('An effect of a write failed:', error);
      }
    }
    this.dueEffects.length = 0;
    this.isRunningEffects = false;
  }
}
