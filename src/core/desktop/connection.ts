import { APP_INFO } from './appInfo';
import { createLinkClient } from './link/client';
import {
  type BuildConfig,
  type CallArguments,
  type CallName,
  EMPTY_BUILD_CONFIG,
  type Paths,
  type Shell,
  type StartFacts,
} from './shellInterface';

const NO_FACTS: StartFacts = {
  paths: {
    userData: '',
    caches: '',
    documents: '',
    realm: '',
    logs: '',
    assets: '',
    version: APP_INFO.version,
    platform: '',
    packaged: false,
  },
  config: EMPTY_BUILD_CONFIG,
  machine: { hostName: '', kernelRelease: '', totalMemory: 0, freeMemory: 0, interfaces: [] },
};

function refuse(): never {
  throw new Error('No shell is connected');
}
const NO_SHELL = createLinkClient(NO_FACTS, { send: refuse, exchange: refuse }).shell;

let connected = NO_SHELL;

export const PATHS: Readonly<Paths> = { ...NO_FACTS.paths };
export const BUILD_CONFIG: Readonly<BuildConfig> = { ...NO_FACTS.config };

/** The prelude calls this before any other module is loaded. Tests connect an in-process shell, or none. */
export function connectShell(next: Shell = NO_SHELL): void {
  connected = next;
  Object.assign(PATHS, next.facts.paths);
  Object.assign(BUILD_CONFIG, next.facts.config);
}

/** Whichever shell is connected at the time of the call. */
export const shell: Shell = {
  get facts() {
    return connected.facts;
  },
  call: (name, ...args) => connected.call(name, ...args),
  callSync: (name, ...args) => connected.callSync(name, ...args),
  listen: (topic, id, listener) => connected.listen(topic, id, listener),
};

/** A one-way message: when it cannot be delivered it is lost. */
export function send<Name extends CallName>(name: Name, ...args: CallArguments<Name>): void {
  shell.call(name, ...args).catch(() => {});
}
