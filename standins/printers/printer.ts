import { once } from 'node:events';
import net from 'node:net';
import { setImmediate as nextTurn } from 'node:timers/promises';

export const PRINTER_MODES = ['on', 'off', 'silent', 'stopsReading', 'oneAtATime', 'office'] as const;

/**
 * `silent` prints but answers no status request. `stopsReading` accepts connections and takes nothing from them.
 * `oneAtATime` refuses connections while it has one. `office` is silent, and has a second port open.
 */
export type PrinterMode = (typeof PRINTER_MODES)[number];

/** What one connection brought. */
export interface Job {
  at: Date;
  bytes: Buffer;
  isComplete: boolean;
}

const STATUS_REQUEST = Buffer.of(0x10, 0x04, 0x01);
const STATUS_ONLINE = Buffer.of(0x16);
const OFFICE_PORT = 631;
/** Only root may listen on 631. */
const UNPRIVILEGED_OFFICE_PORT = 6310;
/** How long a printer that serves one connection at a time stays busy after it. */
const PRINTING_MS = 20;
const JOBS_KEPT = 500;

export class Printer {
  readonly jobs: Job[] = [];
  mode: PrinterMode = 'off';
  /** While it plays an office printer. */
  officePort: number | null = null;
  private servers: net.Server[] = [];
  private readonly sockets = new Set<net.Socket>();
  /** Listeners are opened and closed one step after the other. */
  private steps: Promise<unknown> = Promise.resolve();

  constructor(
    readonly name: string,
    readonly roles: readonly string[],
    readonly address: string,
    public port: number,
  ) {}

  /** Cuts the present connections. Where its address is taken, the printer stays off. */
  switchTo(mode: PrinterMode): Promise<unknown> {
    return this.step(async () => {
      this.mode = mode;
      this.stopListening();
      for (const socket of this.sockets) socket.destroy();
      if (mode !== 'off') await this.openForJobs();
      if (this.mode === 'office') this.officePort = await this.openOfficePort();
    });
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
    socket.on('close', () => {
      job.isComplete = true;
      this.sockets.delete(socket);
      if (this.mode === 'oneAtATime') setTimeout(() => this.step(() => this.becomeFree()), PRINTING_MS).unref();
    });
    if (this.mode === 'stopsReading') return;
    if (this.mode === 'oneAtATime') void this.step(() => this.becomeBusy());
    socket.resume().on('data', (chunk) => {
      job.bytes = Buffer.concat([job.bytes, chunk]);
      const answers = this.mode === 'on' || this.mode === 'oneAtATime';
      if (answers && chunk.equals(STATUS_REQUEST)) socket.write(STATUS_ONLINE);
    });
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

/** The bytes of a job that put something on paper or opened the drawer: not those of a search for printers. */
export const isPrintJob = ({ bytes }: Job) => bytes.length > 0 && !bytes.equals(STATUS_REQUEST);
