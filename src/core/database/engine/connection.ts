import startSqlite, { type Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import type { DatabaseFiles } from '@/core/desktop/storage';
import { runWhenIdle } from '@/core/idle';
import { type FileLayer, installFileLayer } from './fileLayer';
import { textAt } from './textAt';
import { PAGE_BYTES } from './treePages';

/** Integers travel as numbers too, which is exact up to 2^53. */
export type SqlValue = string | number | null;

/** The engine's own entry points. The package's wrappers cost several times the work they wrap. */
interface Engine {
  sqlite3_bind_double(statement: number, index: number, value: number): number;
  sqlite3_bind_null(statement: number, index: number): number;
  sqlite3_bind_text(statement: number, index: number, text: number, length: number, release: number): number;
  sqlite3_clear_bindings(statement: number): number;
  sqlite3_column_bytes(statement: number, column: number): number;
  sqlite3_column_count(statement: number): number;
  sqlite3_column_double(statement: number, column: number): number;
  sqlite3_column_text(statement: number, column: number): number;
  sqlite3_column_type(statement: number, column: number): number;
  sqlite3_finalize(statement: number): number;
  sqlite3_get_autocommit(database: number): number;
  sqlite3_reset(statement: number): number;
  sqlite3_step(statement: number): number;
}

const [ROW, DONE] = [100, 101];
const [CORRUPT, NOT_A_DATABASE] = [11, 26];
const [TEXT, NULL] = [3, 5];
const COPY_THE_TEXT = -1;
const SCRATCH_BYTES = 1 << 16;
const MAX_STATEMENTS = 500;
const LONG_LOG_PAGES = 100;

/** The files that make up one database, its logs first. */
export const FILE_SUFFIXES = ['-wal', '-journal', ''];

const SETTINGS = [
  `page_size = ${PAGE_BYTES}`,
  'locking_mode = exclusive',
  'journal_mode = wal',
  'synchronous = full',
  'temp_store = memory',
  'cache_size = -65536',
  'journal_size_limit = 16777216',
];

const encoder = new TextEncoder();
let sqliteStart: Promise<Sqlite3Static> | undefined;

/** One SQLite connection. Statements are prepared once and always run to their end. */
export class Connection {
  isDamaged = false;
  private reportDamage!: (error: Error) => void;
  readonly whenDamaged = new Promise<Error>((resolve) => {
    this.reportDamage = resolve;
  });
  private readonly engine: Engine;
  private readonly statements = new Map<string, number>();
  private readonly scratch: number;
  private readonly fileLayer: FileLayer;
  private pointer = 0;
  private isCheckpointDue = false;

  static async open(files: DatabaseFiles, fileName: string, isRescue = false): Promise<Connection> {
    sqliteStart ??= startSqlite();
    return new Connection(await sqliteStart, files, fileName, isRescue);
  }

  private constructor(
    private readonly sqlite: Sqlite3Static,
    private readonly files: DatabaseFiles,
    private readonly fileName: string,
    /** Whatever can still be read is wanted, from a file that may be damaged. */
    readonly isRescue = false,
  ) {
    this.engine = sqlite.wasm.exports;
    this.scratch = sqlite.wasm.alloc(SCRATCH_BYTES);
    this.fileLayer = installFileLayer(sqlite, files);
    this.connect();
  }

  get isOpen(): boolean {
    return this.pointer !== 0;
  }

  /** The engine ends a transaction by itself when the disk fails. */
  get isInTransaction(): boolean {
    return this.isOpen && this.engine.sqlite3_get_autocommit(this.pointer) === 0;
  }

  /** Runs a statement and returns its rows. */
  run(sql: string, values: readonly SqlValue[] = []): SqlValue[][] {
    const { engine } = this;
    const statement = this.statements.get(sql) ?? this.prepare(sql);
    try {
      for (let index = 0; index < values.length; index++) {
        if (this.bind(statement, index + 1, values[index] ?? null) !== 0) throw this.failure();
      }
      const rows: SqlValue[][] = [];
      for (let result = engine.sqlite3_step(statement); result !== DONE; result = engine.sqlite3_step(statement)) {
        if (result !== ROW) throw this.failure();
        rows.push(this.readRow(statement));
      }
      return rows;
    } finally {
      engine.sqlite3_reset(statement);
      engine.sqlite3_clear_bindings(statement);
    }
  }

  /** The first column of the first row. */
  value(sql: string, values?: readonly SqlValue[]): SqlValue | undefined {
    return this.run(sql, values)[0]?.[0];
  }

  /** Brings the pages on which an index holds these texts into memory, with a pause after each trip. */
  *fetchAhead(index: string, keys: readonly string[]): Generator<void, void> {
    const root = this.value('SELECT rootpage FROM sqlite_schema WHERE name = ?', [index]);
    if (root === undefined) throw new Error(`There is no index ${index}`);
    const file = this.fileLayer.mainFile();
    for (const pause of file.fetchKeys(Number(root) - 1, keys)) {
      yield pause;
      // A logout has replaced the file meanwhile.
      if (file !== this.fileLayer.mainFile()) return;
    }
  }

  /** Left alone, the engine moves its log into the file at 1,000 pages, inside a commit that somebody waits for. */
  checkpointWhenIdle(): void {
    if (this.isCheckpointDue) return;
    const [, written, moved] = this.run('PRAGMA wal_checkpoint(NOOP)')[0] ?? [];
    if (Number(written) - Number(moved) < LONG_LOG_PAGES) return;
    this.isCheckpointDue = true;
    runWhenIdle(() => {
      this.isCheckpointDue = false;
      if (this.isOpen && !this.isInTransaction) this.run('PRAGMA wal_checkpoint');
    });
  }

  /** Puts a new file, which `fill` writes, in the place of this one. Stopped at any point, it leaves one of them whole. */
  replaceFile(fill: (fresh: Connection) => void): void {
    const { files, fileName } = this;
    const draftName = `${fileName}-draft`;
    this.fileLayer.assertHeld();
    for (const suffix of FILE_SUFFIXES) files.remove(draftName + suffix);
    const fresh = new Connection(this.sqlite, files, draftName);
    try {
      fill(fresh);
      fresh.emptyLog();
    } finally {
      fresh.close();
    }
    // What stayed in the old file's log would be applied to the new file.
    this.emptyLog();
    this.disconnect();
    try {
      files.rename(draftName, fileName);
    } finally {
      this.connect();
    }
  }

  close(): void {
    if (!this.isOpen) return;
    this.disconnect();
    this.sqlite.wasm.dealloc(this.scratch);
    this.fileLayer.remove();
  }

  private connect(): void {
    const { capi, wasm } = this.sqlite;
    const flags = capi.SQLITE_OPEN_READWRITE | capi.SQLITE_OPEN_CREATE;
    const result = capi.sqlite3_open_v2(this.fileName, this.scratch, flags, this.fileLayer.name);
    this.pointer = wasm.peekPtr(this.scratch);
    try {
      if (result !== 0) throw this.failure();
      // With this, the engine opens a file of which the end is missing.
      if (this.isRescue) this.run('PRAGMA writable_schema = on');
      for (const setting of SETTINGS) this.run(`PRAGMA ${setting}`);
      const roots = this.run('SELECT rootpage - 1 FROM sqlite_schema WHERE rootpage > 0').map(([root]) => Number(root));
      this.fileLayer.mainFile().keepInnerPages(roots);
    } catch (error) {
      this.close();
      throw error;
    }
  }

  private disconnect(): void {
    this.forgetStatements();
    this.sqlite.capi.sqlite3_close_v2(this.pointer);
    this.pointer = 0;
  }

  /** Closing does this too, but does not tell when it fails. */
  private emptyLog(): void {
    this.run('PRAGMA wal_checkpoint(TRUNCATE)');
  }

  private prepare(sql: string): number {
    if (!this.isOpen) throw new Error('The database is closed');
    if (this.statements.size >= MAX_STATEMENTS) this.forgetStatements();
    const { capi, wasm } = this.sqlite;
    if (capi.sqlite3_prepare_v3(this.pointer, sql, -1, 0, this.scratch, null) !== 0) throw this.failure();
    const statement = wasm.peekPtr(this.scratch);
    this.statements.set(sql, statement);
    return statement;
  }

  private forgetStatements(): void {
    for (const statement of this.statements.values()) this.engine.sqlite3_finalize(statement);
    this.statements.clear();
  }

  private bind(statement: number, index: number, value: SqlValue): number {
    if (value === null) return this.engine.sqlite3_bind_null(statement, index);
    if (typeof value === 'number') return this.engine.sqlite3_bind_double(statement, index, value);
    const { wasm } = this.sqlite;
    const mostBytes = value.length * 3;
    const buffer = mostBytes <= SCRATCH_BYTES ? this.scratch : wasm.alloc(mostBytes);
    const { written } = encoder.encodeInto(value, wasm.heap8u().subarray(buffer, buffer + mostBytes));
    const result = this.engine.sqlite3_bind_text(statement, index, buffer, written, COPY_THE_TEXT);
    if (buffer !== this.scratch) wasm.dealloc(buffer);
    return result;
  }

  private readRow(statement: number): SqlValue[] {
    const { engine } = this;
    const row: SqlValue[] = [];
    for (let column = 0, count = engine.sqlite3_column_count(statement); column < count; column++) {
      const type = engine.sqlite3_column_type(statement, column);
      if (type === NULL) row.push(null);
      else row.push(type === TEXT ? this.readText(statement, column) : engine.sqlite3_column_double(statement, column));
    }
    return row;
  }

  private readText(statement: number, column: number): string {
    const start = this.engine.sqlite3_column_text(statement, column);
    const length = this.engine.sqlite3_column_bytes(statement, column);
    return length === 0 ? '' : textAt(this.sqlite.wasm.heap8u(), start, length);
  }

  private failure(): Error {
    const { capi } = this.sqlite;
    const message = capi.sqlite3_errmsg(this.pointer);
    const cause = this.fileLayer.takeFailure();
    const error = new Error(cause instanceof Error ? `${message}: ${cause.message}` : message, { cause });
    if ([CORRUPT, NOT_A_DATABASE].includes(capi.sqlite3_errcode(this.pointer))) {
      this.isDamaged = true;
      this.reportDamage(error);
    }
    return error;
  }
}
