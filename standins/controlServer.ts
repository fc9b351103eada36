import { randomBytes } from 'node:crypto';
import { createServer } from 'node:http';
import type { Controls } from './controls';
import { type Answer, asList, type Call, close, listen, readCall, send } from './http';

/**
 * Offers the controls to other processes: POST "<address>/<name>" with the list of arguments as JSON. It has a port
 * of its own, to stay reachable while the network is down, and a random path, since any web page can post to loopback.
 */
export async function serveControls(controls: Controls): Promise<{ address: string; stop(): Promise<void> }> {
  const base = `/${randomBytes(16).toString('hex')}`;
  const byPath = new Map(Object.entries(controls).map(([name, control]) => [`${base}/${name}`, control]));

  async function answer({ method, path, body }: Call): Promise<Answer> {
    const control = method === 'POST' && byPath.get(path);
    if (!control) return { status: 404, body: { message: 'No such control' } };
    return { status: 200, body: (await Reflect.apply(control, undefined, asList(body))) ?? null };
  }

  const server = createServer(async (request, response) => {
    const refused = (error: unknown) => ({ status: 400, body: { message: String(error) } });
    send(response, await readCall(request).then(answer).catch(refused));
  });
  return { address: `${await listen(server)}${base}`, stop: () => close(server) };
}
