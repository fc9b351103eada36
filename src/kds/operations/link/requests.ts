/*
 * Opens a short-lived connection to a kitchen screen for each question, sends one message and
 * hangs up once the outcome is known. Probing and pairing share that one request path and differ
 * in the message they send, the answer they accept and how failure shows: a probe turns it into
 * undefined, pairing passes it on as a rejection. The network scan is a pool of probes that share
 * one queue of addresses.
 */
import { getLocalIpv4, TcpSocketModule } from '@/core/desktop';
import { listSubnetHosts } from '@/core/subnet';
import type { Terminal } from '@/core/terminal';
import { denialReason, type KdsScreenInfo, readScreen } from '../../rules/bodies';
import {
  KDS_PORT,
  type KdsAddress,
  type KdsEnvelope,
  type KdsIncoming,
  type KdsPosIdentity,
  makeHelloBody,
  makeKdsMessage,
} from '../../rules/protocol';
import { KdsChannel } from './channel';

export const CONNECT_TIMEOUT_MS = 3000;
export const REQUEST_TIMEOUT_MS = 6000;
const PROBE_TIMEOUT_MS = 1200;
const SCAN_TIMEOUT_MS = 900;
/**
 * A /24 network has up to 254 hosts, so 24 at once make 11 rounds, and 11 times 900 ms is 9.9
 * seconds.
 */
const PROBES_AT_ONCE = 24;

type FoundScreen = KdsScreenInfo & KdsAddress;

export const ownIpv4 = async ({ config }: Pick<Terminal, 'config'>) => config.OWN_IPV4 || (await getLocalIpv4());

/** Sends the message over a connection of its own. Fails with the screen's reason, "timeout", "closed" or the socket's error. */
function kdsRequest<Answer>(
  { ip, port }: KdsAddress,
  request: KdsEnvelope,
  answerIn: (message: KdsIncoming) => Answer | undefined,
  timeoutMs = REQUEST_TIMEOUT_MS,
): Promise<Answer> {
  const timers: ReturnType<typeof setTimeout>[] = [];
  const socket = TcpSocketModule.createConnection({ host: ip, port });
  const outcome = new Promise<Answer>((resolve, reject) => {
    const timeOut = () => reject(new Error('timeout'));
    const connecting = setTimeout(timeOut, CONNECT_TIMEOUT_MS);
    // Both timers start now and the shorter one decides: a probe of 1200 ms gives up before the
    // connection limit of 3000 ms is reached.
    timers.push(connecting, setTimeout(timeOut, timeoutMs));
    const channel = new KdsChannel(socket);
    socket.on('error', reject).on('close', () => reject(new Error('closed')));
    socket.on('connect', () => {
      clearTimeout(connecting);
      channel.send(request);
    });
    socket.on('data', (bytes) => {
      const isWhole = channel.receive(bytes, (message) => {
        if (message.type === 'denied') reject(new Error(denialReason(message.body)));
        const answer = answerIn(message);
        // Other messages give undefined and leave the request waiting. Only the first outcome
        // settles the promise, so a later "closed" changes nothing.
        if (answer) resolve(answer);
      });
      if (!isWhole) reject(new Error('bad frame'));
    });
  });
  // Runs on success and failure alike, so no socket or timer outlives its request.
  return outcome.finally(() => {
    timers.forEach(clearTimeout);
    socket.destroy();
  });
}

/** Who answers at that address, if anybody, and what it says to a challenge. */
export function probeKds(
  address: KdsAddress,
  { timeoutMs = PROBE_TIMEOUT_MS, challenge = {} } = {},
): Promise<KdsScreenInfo | undefined> {
  const infoIn = ({ type, body }: KdsIncoming) => (type === 'info' ? readScreen(body) : undefined);
  return kdsRequest(address, makeKdsMessage('probe', challenge), infoIn, timeoutMs).catch(() => undefined);
}

export async function pairWithKds(address: KdsAddress, identity: KdsPosIdentity, pairCode: string) {
  const hello = makeKdsMessage('hello', makeHelloBody(identity, { pairCode }));
  const welcome = await kdsRequest(address, hello, ({ type, body }) =>
    type === 'welcome' ? readScreen(body) : undefined,
  );
  if (!welcome.token) throw new Error('no_token');
  return welcome;
}

/** Asks every address of the terminal's /24 network; some ten seconds when nobody answers. */
export async function scanForKdsScreens(
  terminal: Pick<Terminal, 'config'>,
  signal: AbortSignal,
  onFound: (screen: FoundScreen) => void,
): Promise<void> {
  const queue = listSubnetHosts(await ownIpv4(terminal));
  async function work() {
    // Taking an address is synchronous, so no two workers get the same one. After an abort,
    // running probes finish but are not reported.
    for (let ip = queue.shift(); ip && !signal.aborted; ip = queue.shift()) {
      const info = await probeKds({ ip, port: KDS_PORT }, { timeoutMs: SCAN_TIMEOUT_MS });
      if (info && !signal.aborted) onFound({ ...info, ip, port: KDS_PORT });
    }
  }
  await Promise.all(Array.from({ length: PROBES_AT_ONCE }, work));
}
