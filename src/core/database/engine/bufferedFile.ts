import type { ByteRun, DatabaseFiles } from '@/core/desktop/storage';

// Every call to `files` is a round trip to the shell, so reads look ahead and writes travel in batches.
const CHUNK_BYTES = 4 << 10;
const MAX_CHUNKS = 2048;
const MAX_CHUNKS_A_READ = 64;
const MAX_QUEUED_BYTES = 8 << 20;

function copyOverlap(source: ByteRun, target: ByteRun): void {
  const start = Math.max(source.offset, target.offset);
  const end = Math.min(source.offset + source.bytes.length, target.offset + target.bytes.length);
  if (start >= end) return;
  target.bytes.set(source.bytes.subarray(start - source.offset, end - source.offset), start - target.offset);
}

function joinNeighbours(runs: readonly ByteRun[]): ByteRun[] {
  const groups: { offset: number; end: number; members: ByteRun[] }[] = [];
  for (const run of runs) {
    const end = run.offset + run.bytes.length;
    const last = groups.at(-1);
    if (last?.end === run.offset) {
      last.members.push(run);
      last.end = end;
    } else {
      groups.push({ offset: run.offset, end, members: [run] });
    }
  }
  return groups.map(({ offset, end, members }) => {
    const bytes = new Uint8Array(end - offset);
    for (const member of members) bytes.set(member.bytes, member.offset - offset);
    return { offset, bytes };
  });
}

/** One open file: a bounded read cache, and writes that wait for the next `flush`. */
export class BufferedFile {
  size: number;
  private storedSize: number;
  /** Least recently used first. */
  private readonly chunks = new Map<number, ByteRun>();
  private queue: ByteRun[] = [];
  private queuedBytes = 0;

  constructor(
    private readonly files: DatabaseFiles,
    readonly handle: number,
    private readonly isLog: boolean,
  ) {
    this.size = this.storedSize = files.size(handle);
  }

  /** False when the file ends before `target` is full; the rest is then zeros. */
  read(target: ByteRun): boolean {
    const wantedEnd = target.offset + target.bytes.length;
    const end = Math.min(wantedEnd, this.size);
    for (let index = Math.floor(target.offset / CHUNK_BYTES); index * CHUNK_BYTES < end; index++) {
      copyOverlap(this.chunk(index), target);
    }
    target.bytes.fill(0, Math.max(0, end - target.offset));
    return end === wantedEnd;
  }

  write(run: ByteRun): void {
    const end = run.offset + run.bytes.length;
    for (let index = Math.floor(run.offset / CHUNK_BYTES); index * CHUNK_BYTES < end; index++) {
      const chunk = this.chunks.get(index);
      if (chunk) copyOverlap(run, chunk);
    }
    this.queue.push(run);
    this.queuedBytes += run.bytes.length;
    this.size = Math.max(this.size, end);
    if (this.queuedBytes >= MAX_QUEUED_BYTES) this.flush();
  }

  truncate(size: number): void {
    if (size === this.size) return;
    this.size = size;
    this.chunks.clear();
    this.flush();
  }

  /** After a failure nothing of the batch is remembered: the next commit would store it along with its own. */
  flush(): void {
    if (this.queue.length === 0 && this.size === this.storedSize) return;
    const runs = joinNeighbours(this.queue);
    this.queue = [];
    this.queuedBytes = 0;
    try {
      this.files.write(this.handle, runs, this.size);
      this.storedSize = this.size;
    } catch (error) {
      this.chunks.clear();
      this.size = this.storedSize;
      if (this.isLog && runs[0]) this.spoil(runs[0]);
      throw error;
    }
  }

  /** A refused commit may have reached the disk all the same, where the next start would find and honour it. */
  private spoil({ offset, bytes }: ByteRun): void {
    try {
      this.files.write(this.handle, [{ offset, bytes: bytes.slice(0, 24).map((byte) => ~byte) }], this.storedSize);
    } catch {
      // A disk that takes nothing has not taken the commit either.
    }
  }

  private chunk(index: number): ByteRun {
    const chunk = this.chunks.get(index) ?? this.load(index);
    this.chunks.delete(index);
    this.chunks.set(index, chunk);
    for (const oldest of this.chunks.keys()) {
      if (this.chunks.size <= MAX_CHUNKS) break;
      this.chunks.delete(oldest);
    }
    return chunk;
  }

  /** The more of what lies just before a chunk has been read, the likelier a scan. A look-up by key reads one chunk. */
  private chunksWorthReading(index: number): number {
    let readBefore = 0;
    for (let back = 1; back <= MAX_CHUNKS_A_READ; back++) if (this.chunks.has(index - back)) readBefore++;
    let count = 1;
    while (count < Math.min(2 * readBefore, MAX_CHUNKS_A_READ) && !this.chunks.has(index + count)) count++;
    return count;
  }

  private load(index: number): ByteRun {
    const count = this.chunksWorthReading(index);
    const span = { offset: index * CHUNK_BYTES, bytes: new Uint8Array(count * CHUNK_BYTES) };
    const storedLength = Math.min(span.bytes.length, this.storedSize - span.offset);
    if (storedLength > 0) span.bytes.set(this.files.read(this.handle, span.offset, storedLength));
    for (const run of this.queue) copyOverlap(run, span);
    const chunkAt = (position: number) => ({
      offset: span.offset + position * CHUNK_BYTES,
      bytes: span.bytes.slice(position * CHUNK_BYTES, (position + 1) * CHUNK_BYTES),
    });
    for (let position = 1; position < count; position++) this.chunks.set(index + position, chunkAt(position));
    return chunkAt(0);
  }
}
