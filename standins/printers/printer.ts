import { once } from 'node:events';
import net from 'node:net';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { Worker } from 'node:worker_threads';

export const PRINTER_MODES = [
  'on',
  'off',
  'silent',
  'stopsReading',
  'oneAtATime',
  'hangsUp',
  'dies',
  'paperOut',
  'office',
] as const;

/**
 * `off` answers no call, as a machine without power. `silent` prints but answers no status request. `stopsReading` accepts connections and takes nothing from them.
 * `oneAtATime` refuses connections while it has one. `hangsUp` drops the connection in the middle of a document, `dies`
 * falls silent there, and `paperOut` takes one and prints nothing. `office` is silent, and has a second
 * port open.
 */
export type PrinterMode = (typeof PRINTER_MODES)[number];

/** What one connection brought. */
export interface Job {
  at: Date;
  bytes: Buffer;
  /** All of it is on paper. */
  isComplete: boolean;
}

/** Answered at once. */
const STATUS_REQUEST = Buffer.of(0x10, 0x04, 0x01);
const STATUS_ONLINE = Buffer.of(0x16);
const STATUS_OFFLINE = Buffer.of(0x1e);
/** Answered when all that stands before it is on paper. */
const QUEUED_REQUEST = Buffer.of(0x1d, 0x72, 0x01);
const QUEUED_ANSWER = Buffer.of(0x00);
const OFFICE_PORT = 631;
/** Only root may listen on 631. */
const UNPRIVILEGED_OFFICE_PORT = 6310;
const requestAtEnd = (bytes: Buffer) =>
  [STATUS_REQUEST, QUEUED_REQUEST].find((request) => bytes.subarray(-request.length).equals(request));

/** How long a document takes, and a printer that serves one connection at a time stays busy after it. */
const PRINTING_MS = 20;
const JOBS_KEPT = 500;

/** Accepts nothing. Two callers fill its queue, and the system ignores all others, where a free port would refuse them. */
const DEAF_LISTENER = `
  const { parentPort, workerData } = require('node:worker_threads');
  require('node:net').createServer().listen(workerData, () => {
    parentPort.postMessage('listening');
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0);
  });`;
const DEAF_QUEUE = 2;

export class Printer {
  readonly jobs: Job[] = [];
  mode: PrinterMode = 'off';
  /** While it plays an office printer. */
  officePort: number | null = null;
  private servers: net.Server[] = [];
  private deafListener: Worker | undefined;
  private readonly sockets = new Set<net.Socket>();
  /** Listeners are opened and closed one step after the other. */
  private steps: Promise<unknown> = Promise.resolve();

  constructor(
    readonly name: string,
    readonly roles: readonly string[],
    readonly address: string,
    public port: number,
  ) {}

  /** What came out, oldest first. */
  get papers(): Job[] {
    return this.jobs.filter(({ bytes, isComplete }) => isComplete && bytes.length > 0);
  }

  /** Cuts the present connections. Where its address is taken, the printer stays off. */
  switchTo(mode: PrinterMode): Promise<unknown> {
    return this.step(async () => {
      await this.leaveAddress();
      this.mode = mode;
      if (mode === 'off') await this.ignoreCalls().catch(() => {});
      else await this.openForJobs();
      if (this.mode === 'office') this.officePort = await this.openOfficePort();
    });
  }

  remove(): Promise<unknown> {
    return this.step(() => this.leaveAddress());
  }

  private async leaveAddress(): Promise<void> {
    this.mode = 'off';
    this.stopListening();
    for (const socket of this.sockets) socket.destroy();
    await this.deafListener?.terminate();
  }

  private async ignoreCalls(): Promise<void> {
    const workerData = { host: this.address, port: this.port, backlog: DEAF_QUEUE - 1 };
    this.deafListener = new Worker(DEAF_LISTENER, { eval: true, workerData });
    this.deafListener.unref();
    await once(this.deafListener, 'message');
    for (let caller = 0; caller < DEAF_QUEUE; caller++) {
      const socket = net.connect(this.port, this.address).on('error', () => {});
      await once(socket.unref(), 'connect');
    }
  }

  private step(work: () => Promise<unknown>): Promise<unknown> {
    this.steps = this.steps.then(work);
    return this.steps;
  }

  private stopListening(): void {
    for (const server of this.servers.splice(0)) server.close();
    this.officePort = null;
  }

  /** The port that it got, or null. */
  private async listen(port: number, onConnection: (socket: net.Socket) => void): Promise<number | null> {
    const server = net.createServer({ pauseOnConnect: true }, onConnection);
    try {
      await once(server.listen(port, this.address), 'listening');
    } catch {
      return null;
    }
    this.servers.push(server);
    return (server.address() as net.AddressInfo).port;
  }

  private async openForJobs(): Promise<void> {
    const port = await this.listen(this.port, (socket) => this.serve(socket));
    if (port === null) this.mode = 'off';
    else this.port = port;
  }

  private async openOfficePort(): Promise<number | null> {
    const hangUp = (socket: net.Socket) => socket.destroy();
    return (await this.listen(OFFICE_PORT, hangUp)) ?? this.listen(UNPRIVILEGED_OFFICE_PORT, hangUp);
  }

  private serve(socket: net.Socket): void {
    const job: Job = { at: new Date(), bytes: Buffer.alloc(0), isComplete: false };
    this.jobs.splice(0, this.jobs.push(job) - JOBS_KEPT);
    this.sockets.add(socket);
    socket.on('error', () => {});
    socket.on('end', () => this.finish(job));
    socket.on('close', () => {
      this.sockets.delete(socket);
      if (this.mode === 'oneAtATime') setTimeout(() => this.step(() => this.becomeFree()), PRINTING_MS).unref();
    });
    if (this.mode === 'stopsReading') return;
    if (this.mode === 'oneAtATime') void this.step(() => this.becomeBusy());
    socket.resume().on('data', (chunk) => this.take(chunk, job, socket));
  }

  private finish(job: Job): void {
    job.isComplete = this.mode !== 'paperOut';
  }

  private take(chunk: Buffer, job: Job, socket: net.Socket): void {
    const length = job.bytes.length;
    job.bytes = Buffer.concat([job.bytes, chunk]);
    const requests: Buffer[] = [];
    for (let request = requestAtEnd(job.bytes); request; request = requestAtEnd(job.bytes)) {
      requests.unshift(request);
      job.bytes = job.bytes.subarray(0, -request.length);
    }
    const isPrinting = job.bytes.length > length;
    if (isPrinting) job.isComplete = false;
    if (isPrinting && this.mode === 'hangsUp') return void socket.resetAndDestroy();
    if (isPrinting && this.mode === 'dies') return void socket.pause();
    if (this.mode === 'silent' || this.mode === 'office') return;
    for (const request of requests) {
      if (request === STATUS_REQUEST) socket.write(this.mode === 'paperOut' ? STATUS_OFFLINE : STATUS_ONLINE);
      else if (this.mode !== 'paperOut') setTimeout(() => this.confirm(job, socket), isPrinting ? PRINTING_MS : 0);
    }
  }

  private confirm(job: Job, socket: net.Socket): void {
    if (socket.destroyed) return;
    this.finish(job);
    socket.write(QUEUED_ANSWER);
  }

  /** Connections that the system has accepted already would be lost with the listener, so they are taken first. */
  private async becomeBusy(): Promise<void> {
    let latest: Job | undefined;
    while (latest !== this.jobs.at(-1)) {
      latest = this.jobs.at(-1);
      await nextTurn();
      await nextTurn();
    }
    if (this.mode === 'oneAtATime') this.stopListening();
  }

  private async becomeFree(): Promise<void> {
    if (this.mode === 'oneAtATime' && this.sockets.size === 0 && this.servers.length === 0) await this.openForJobs();
  }
}
