import http from 'node:http';
import tls from 'node:tls';
import { Worker } from 'node:worker_threads';
import type { System } from './system';

// Node's requests know neither the system's certificates nor a proxy, so in a company's network they fail where the
// browser gets through. Newer versions can be told: these functions are missing in the older ones.
const setGlobalProxyFromEnv: ((env: object) => void) | undefined = Reflect.get(http, 'setGlobalProxyFromEnv');
const getCACertificates: ((kind: string) => string[]) | undefined = Reflect.get(tls, 'getCACertificates');
const setDefaultCACertificates: ((pem: string[]) => void) | undefined = Reflect.get(tls, 'setDefaultCACertificates');

/** On a thread of its own: some systems take long to list them. */
const LIST_CERTIFICATES = `require('node:worker_threads').parentPort.postMessage(
  require('node:tls').getCACertificates('system'))`;

function trustSystemCertificates(warn: (error: Error) => void): void {
  if (!getCACertificates || !setDefaultCACertificates) return;
  const worker = new Worker(LIST_CERTIFICATES, { eval: true, execArgv: [] });
  worker.unref();
  worker.once('error', warn);
  worker.once('message', (ofSystem: string[]) =>
    setDefaultCACertificates([...new Set([...getCACertificates('default'), ...ofSystem])]),
  );
}

/** What this program asks without encryption stands in its own network, where a proxy would not find it. */
function useProxy({ env }: System): void {
  const proxy = env.https_proxy || env.HTTPS_PROXY;
  const direct = [env.no_proxy || env.NO_PROXY, 'localhost', '127.0.0.1', '[::1]'];
  if (proxy) setGlobalProxyFromEnv?.({ HTTPS_PROXY: proxy, NO_PROXY: direct.filter(Boolean).join() });
}

/** Has Node's own requests take the way that the system's other programs take. */
export function joinSystemNetwork(system: System, warn: (error: unknown) => void): void {
  try {
    trustSystemCertificates(warn);
    useProxy(system);
  } catch (error) {
    warn(error);
  }
}
