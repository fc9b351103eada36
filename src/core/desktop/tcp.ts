import { textToBytes } from './bytes';
import { send, shell } from './connection';
import { Emitter } from './emitter';
import { toError } from './link/frames';
import type { TcpEndpoints, TcpEvent } from './shellInterface';

/** Its message and `code` carry the operating system's word for it, such as ECONNREFUSED. */
export type TcpError = Error & { code?: string };
type WriteCallback = (error?: TcpError) => void;

export interface TcpConnectOptions {
  host?: string;
  port: number | string;
  localAddress?: string;
  /** The idle time-out in milliseconds. There is none for connecting: callers run their own timer. */
  timeout?: number;
}

export class TcpSocket extends Emitter<{
  connect: [];
  data: [bytes: Uint8Array];
  timeout: [];
  error: [error: TcpError];
  close: [hadError: boolean];
}> {
  remoteAddress?: string;
  remotePort?: number;
  localAddress?: string;
  localPort?: number;
  destroyed = false;
  readonly #id: string;
  readonly #stopListening: () => void;
  #idleTimeout = 0;

  /** Only a server passes the argument, for a connection that it accepted. */
  constructor(accepted?: { socketId: string; endpoints: TcpEndpoints }) {
    super();
    Object.assign(this, accepted?.endpoints);
    this.#id = accepted?.socketId ?? crypto.randomUUID();
    this.#stopListening = shell.listen('tcp', this.#id, (event) => this.#receive(event));
  }

  connect({ host, port, localAddress, timeout }: TcpConnectOptions, onConnect?: () => void): this {
    if (onConnect) this.once('connect', onConnect);
    shell
      .call('tcp:connect', this.#id, { host, port: Number(port), localAddress })
      .catch((error) => this.#close(error));
    const idleTimeout = timeout || this.#idleTimeout;
    return idleTimeout ? this.setTimeout(idleTimeout) : this;
  }

  /** Text is UTF-8 unless an encoding is named; "binary" is one byte a character. */
  write(data: string | Uint8Array, encoding?: string | WriteCallback, done?: WriteCallback): void {
    const [encodingName, callback] = typeof encoding === 'function' ? [undefined, encoding] : [encoding, done];
    const bytes = typeof data === 'string' ? textToBytes(data, encodingName) : data;
    shell.call('tcp:write', this.#id, bytes).then(() => callback?.(), callback ?? (() => {}));
  }

  /** After this long without traffic the socket emits "timeout" and stays open. 0 turns that off. */
  setTimeout(milliseconds: number): this {
    this.#idleTimeout = milliseconds;
    send('tcp:set-timeout', this.#id, milliseconds);
    return this;
  }

  /** Sends no more, and goes on listening until the peer has closed too. */
  end(): this {
    send('tcp:end', this.#id);
    return this;
  }

  /** Nothing but "close" is emitted afterwards. Bytes that were written before still reach the peer. */
  destroy(): this {
    this.#close();
    return this;
  }

  #close(error?: TcpError): void {
    if (this.destroyed) return;
    this.destroyed = true;
    this.#stopListening();
    send('tcp:close', this.#id);
    queueMicrotask(() => this.emit('close', error !== undefined));
    if (error) this.emit('error', error);
  }

  #receive(event: TcpEvent): void {
    if (event.type === 'connect') {
      Object.assign(this, event.endpoints);
      this.emit('connect');
    } else if (event.type === 'data') {
      this.emit('data', event.bytes);
      if (!this.destroyed) send('tcp:read-on', this.#id);
    } else if (event.type === 'timeout') this.emit('timeout');
    else if (event.type === 'error') this.#close(toError(event.failure));
    else if (event.type === 'close') this.#close();
  }
}

export class TcpServer extends Emitter<{
  listening: [];
  connection: [socket: TcpSocket];
  error: [error: TcpError];
  close: [];
}> {
  #id?: string;
  #address: { address: string; port: number } | null = null;

  constructor(onConnection?: (socket: TcpSocket) => void) {
    super();
    if (onConnection) this.on('connection', onConnection);
  }

  listen({ port, host }: { port: number | string; host?: string }, onListening?: () => void): this {
    if (onListening) this.once('listening', onListening);
    const id = crypto.randomUUID();
    this.#id = id;
    const stopListening = shell.listen('tcp', id, (event) => {
      if (event.type === 'close') stopListening();
      this.#receive(event);
    });
    shell.call('tcp:listen', id, { host, port: Number(port) }).catch((error) => this.emit('error', error));
    return this;
  }

  /** Null until it listens. */
  address(): { address: string; port: number } | null {
    return this.#address;
  }

  /** Frees the port at once; "close" follows when the accepted connections have ended. */
  close(onClose?: () => void): this {
    if (onClose) this.once('close', onClose);
    if (this.#id) send('tcp:stop-listening', this.#id);
    else queueMicrotask(() => this.emit('close'));
    this.#id = undefined;
    this.#address = null;
    return this;
  }

  #receive(event: TcpEvent): void {
    if (event.type === 'listening') {
      this.#address = { address: event.address, port: event.port };
      this.emit('listening');
    } else if (event.type === 'connection') this.emit('connection', new TcpSocket(event));
    else if (event.type === 'error') this.emit('error', toError(event.failure));
    else if (event.type === 'close') this.emit('close');
  }
}

const createConnection = (options: TcpConnectOptions, onConnect?: () => void) =>
  new TcpSocket().connect(options, onConnect);

/** Plain TCP through the shell: no framing, no TLS, no retries. */
export const TcpSocketModule = {
  createConnection,
  connect: createConnection,
  createServer: (onConnection?: (socket: TcpSocket) => void) => new TcpServer(onConnection),
  Socket: TcpSocket,
  Server: TcpServer,
};
