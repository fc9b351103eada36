/*
 * Runs an HTTP server that records each request it has read and then answers as the given reply
 * function decides. While it is set unreachable, requests are dropped before they are read or
 * recorded. An error in reading or replying is answered with a 500.
 */
import { createServer } from 'node:http';
import { type Answer, type Call, close, listen, readCall, send } from '../http';

/** A text is sent as it is. "silent" leaves the caller waiting, and "cut" drops its connection. */
export type Reply = Answer | { text: string } | 'silent' | 'cut';

export const refusal = (status: number, message: string): Answer => ({ status, body: { message } });

/** A small server that keeps the requests it got. */
export async function startService(reply: (call: Call) => Reply) {
  const requests: Omit<Call, 'query'>[] = [];
  let isReachable = true;
  const server = createServer(async (request, response) => {
    try {
      if (!isReachable) return void response.destroy();
      const call = await readCall(request);
      // Recorded before the reply is chosen, so a silent, cut or failing reply still leaves its
      // request in the list.
      requests.push({ method: call.method, path: request.url ?? '', headers: call.headers, body: call.body });
      const answer = reply(call);
      if (answer === 'silent') return;
      if (answer === 'cut') response.destroy();
      else if ('text' in answer) response.writeHead(200, { 'content-type': 'text/plain' }).end(answer.text);
      else send(response, answer);
    } catch (error) {
      send(response, refusal(500, String(error)));
    }
  });
  return {
    address: await listen(server),
    requests: () => [...requests],
    setReachable(reachable: boolean) {
      isReachable = reachable;
      // The flag is looked at only when a request comes in, so callers left waiting by "silent"
      // must be cut here.
      if (!reachable) server.closeAllConnections();
    },
    stop: () => close(server),
  };
}
