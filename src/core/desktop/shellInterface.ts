import type { DatabaseFiles, SecretBox } from './storage';
import type { WebViewCommand, WebViewEvent, WebViewOptions } from './webView/protocol';

export interface Paths {
  userData: string;
  caches: string;
  documents: string;
  /** The folder of the database file. */
  realm: string;
  logs: string;
  assets: string;
  version: string;
  platform: string;
  /** False for a development run. */
  packaged: boolean;
}

/** The settings of a start, each named like its environment variable. One that is not set is "". */
export const EMPTY_BUILD_CONFIG = {
  /** "production", "staging" or "development". */
  APP_CONFIG: '',
  PUBLIC_SUPABASE_URL: '',
  PUBLIC_SUPABASE_ANON_KEY: '',
  /** The whole address of the remote configuration file. */
  REMOTE_CONFIG_URL: '',
  REALTIME_URL: '',
  REALTIME_SECRET: '',
  /** The terminal's own address, in place of the first one of its network interfaces. */
  OWN_IPV4: '',
  /** How long the splash stands, in milliseconds, in place of its usual time. */
  KELVORA_SPLASH: '',
  DASHBOARD_WEB_URL: '',
  /** The e-invoice service; when empty, it shares the realtime server's address. */
  EINVOICE_URL: '',
  /** The site on which guests order from their phones. */
  ORDERING_WEB_URL: '',
  SUPPORT_EMAIL: '',
  /** A web-mail service's address for a new mail, up to where the recipient follows. */
  WEBMAIL_COMPOSE_URL: '',
  /** The bearer token that a Druvex kitchen display accepts. */
  EXTERNAL_KDS_TOKEN: '',
  // The GrabFood order forwarder, and the terminal's account there.
  GRAB_FORWARDER_BASE_URL: '',
  GRAB_FORWARDER_USERNAME: '',
  GRAB_FORWARDER_PASSWORD: '',
  // The payment gateways' addresses.
  REVENUE_MONSTER_OAUTH_BASE: '',
  REVENUE_MONSTER_API_BASE: '',
  REVENUE_MONSTER_CHECKOUT_BASE: '',
  REVENUE_MONSTER_REDIRECT_URL: '',
  REVENUE_MONSTER_REDIRECT_LANDING: '',
  FIUU_PRECREATE_BASE: '',
  FIUU_API_BASE: '',
  MIDTRANS_API_BASE: '',
  YEAHPAY_FORWARDER_BASE: '',
  YEAHPAY_ACCEPTANCE_BASE: '',
  // Credentials for a gateway's payment method that leaves its own empty.
  REVENUE_MONSTER_PRIVATE_KEY: '',
  REVENUE_MONSTER_PUBLIC_KEY: '',
  FIUU_APPLICATION_CODE: '',
  FIUU_STORE_ID: '',
  FIUU_TERMINAL_ID: '',
  FIUU_SECRET_KEY: '',
  YEAHPAY_APP_ID: '',
  YEAHPAY_DEVICE_SERIAL: '',
  YEAHPAY_SALT: '',
  YEAHPAY_PUBLIC_KEY: '',
};
export type BuildConfig = typeof EMPTY_BUILD_CONFIG;

export interface NetworkInterface {
  name: string;
  address: string;
  netmask: string;
  family: 'IPv4' | 'IPv6';
  mac: string;
  internal: boolean;
}

export interface MachineFacts {
  hostName: string;
  kernelRelease: string;
  totalMemory: number;
  freeMemory: number;
  interfaces: NetworkInterface[];
}

/** What the page knows from its first line on: the shell writes it into the document. */
export interface StartFacts {
  paths: Paths;
  config: BuildConfig;
  machine: MachineFacts;
}

/** The id of the document's element that holds them, as JSON. */
export const START_FACTS_ID = 'start-facts';

export interface SaveFileRequest {
  sourcePath: string;
  defaultName?: string;
  filters?: { name: string; extensions: string[] }[];
}
export type SaveFileResult = { saved: false } | { saved: true; path: string };

interface FileFacts {
  size: number;
  mtimeMs: number;
  ctimeMs: number;
  kind: 'file' | 'directory' | 'other';
}

export interface HttpRequest {
  url: string;
  method: string;
  headers: [string, string][];
  body?: Uint8Array<ArrayBuffer>;
  redirect?: RequestRedirect;
}

interface HttpResponseHead {
  url: string;
  status: number;
  statusText: string;
  headers: [string, string][];
  redirected: boolean;
  hasBody: boolean;
}

export interface TcpEndpoints {
  remoteAddress?: string;
  remotePort?: number;
  localAddress?: string;
  localPort?: number;
}

/** An error as it crosses the link. */
export interface Failure {
  message: string;
  code?: string;
}

export type TcpEvent =
  | { type: 'connect'; endpoints: TcpEndpoints }
  | { type: 'data'; bytes: Uint8Array }
  | { type: 'listening'; address: string; port: number }
  | { type: 'connection'; socketId: string; endpoints: TcpEndpoints }
  | { type: 'error'; failure: Failure }
  | { type: 'timeout' | 'close' };

type Prefixed<Prefix extends string, Service> = {
  [Name in keyof Service & string as `${Prefix}:${Name}`]: Service[Name];
};

/** All that the page can ask of the shell. Calls start in the order in which they were made. The page chooses ids. */
export interface ShellCalls extends Prefixed<'database', DatabaseFiles>, Prefixed<'secret', SecretBox> {
  'desktop:paths'(): Paths;
  'desktop:log'(level: string, message: string): void;
  'desktop:save-file'(request: SaveFileRequest): Promise<SaveFileResult>;
  'desktop:open-external'(address: string): Promise<void>;
  'desktop:reload'(): void;

  'window:toggle-developer-tools'(): Promise<void>;
  /** The path of the `File` that the page keeps in the global variable of that name. */
  'window:path-of-file'(globalName: string): Promise<string>;
  'machine:facts'(): MachineFacts;

  'storage:get'(key: string): string | null;
  'storage:get-previous'(key: string): string | null;
  'storage:set'(key: string, value: string): void;
  'storage:remove'(key: string): void;
  'storage:keys'(): string[];

  'file:read'(path: string): Promise<Uint8Array>;
  'file:read-end'(path: string, maxBytes: number): Promise<Uint8Array>;
  'file:read-sync'(path: string): Uint8Array;
  'file:write'(path: string, bytes: Uint8Array): Promise<void>;
  'file:append'(path: string, bytes: Uint8Array): Promise<void>;
  'file:exists'(path: string): boolean;
  'file:make-folder'(path: string): Promise<void>;
  'file:remove'(path: string): Promise<void>;
  'file:move'(from: string, to: string): Promise<void>;
  'file:copy'(from: string, to: string): Promise<void>;
  'file:list'(path: string): Promise<string[]>;
  'file:stat'(path: string): Promise<FileFacts>;

  'http:start'(id: string, request: HttpRequest): Promise<HttpResponseHead>;
  /** The next piece of the body, or null at its end. */
  'http:read'(id: string): Promise<Uint8Array | null>;
  'http:cancel'(id: string): void;

  'tcp:connect'(id: string, target: { host?: string; port: number; localAddress?: string }): void;
  'tcp:write'(id: string, bytes: Uint8Array): Promise<void>;
  /** The page has dealt with the last "data" event; no other comes before. */
  'tcp:read-on'(id: string): void;
  'tcp:set-timeout'(id: string, milliseconds: number): void;
  'tcp:end'(id: string): void;
  'tcp:close'(id: string): void;
  'tcp:listen'(id: string, place: { host?: string; port: number }): void;
  'tcp:stop-listening'(id: string): void;

  'web-view:open'(id: string, options: WebViewOptions): Promise<void>;
  'web-view:command'(id: string, command: WebViewCommand): Promise<void>;
  'web-view:close'(id: string): Promise<void>;
}

/** What the shell tells the page, each time about the socket, server or view with a given id. */
interface ShellEvents {
  tcp: TcpEvent;
  'web-view': WebViewEvent;
}

export type CallName = keyof ShellCalls;
export type CallArguments<Name extends CallName> = Parameters<ShellCalls[Name]>;
export type CallResult<Name extends CallName> = Awaited<ReturnType<ShellCalls[Name]>>;
/** The calls that the shell answers without waiting for anything: only these may block the page. */
type SyncCallName = {
  [Name in CallName]: ReturnType<ShellCalls[Name]> extends Promise<unknown> ? never : Name;
}[CallName];
export type CallsOf<Prefix extends string> = Pick<ShellCalls, Extract<CallName, `${Prefix}:${string}`>>;
export type Emit = <Topic extends keyof ShellEvents>(topic: Topic, id: string, event: ShellEvents[Topic]) => void;

/** The shell as the page sees it. */
export interface Shell {
  readonly facts: StartFacts;
  call<Name extends CallName>(name: Name, ...args: CallArguments<Name>): Promise<CallResult<Name>>;
  /** Bytes in the result are only lent: the next blocking call may overwrite them. */
  callSync<Name extends SyncCallName>(name: Name, ...args: CallArguments<Name>): CallResult<Name>;
  /** One listener for each id. Returns the function that removes it. */
  listen<Topic extends keyof ShellEvents>(
    topic: Topic,
    id: string,
    listener: (event: ShellEvents[Topic]) => void,
  ): () => void;
}
