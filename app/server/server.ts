/*
 * Runs the local HTTP server that delivers the page and upgrades its WebSocket link.
 * startPageServer gets a port and makes the secret, and each request or upgrade must pass
 * isAdmitted before it is served. Admitted requests go to the route function, which sends the
 * document with the start facts built in, a build file or a local media file; an admitted upgrade
 * goes to options.onLink. The caller gets the origin and cookie that a browser needs.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import fs from 'node:fs/promises';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import path from 'node:path';
import { type WebSocket, WebSocketServer } from 'ws';
import { LINK_PATH, LOCAL_FILE_PATH, PAGE_PATH } from '@/core/desktop/paths';
import { START_FACTS_ID, type StartFacts } from '@/core/desktop/shellInterface';
import { describeError, type Log } from '../log';
import { isAdmitted, type PageAccess } from './admission';
import { sendBuildFile, sendLocalMedia } from './fileResponses';

interface PageServerOptions {
  /** The folder of the page's build, asked for at every load of the page. */
  findBuild(): Promise<string>;
  log: Log;
  readFacts(): StartFacts;
  onLink(socket: WebSocket): void;
}

interface PageServer extends PageAccess {
  close(): void;
}

const CONTENT_POLICY = [
  "script-src 'self' 'wasm-unsafe-eval'",
  "base-uri 'none'",
  "frame-ancestors 'self'",
  // Unlike a picture, an embedded document is asked for with cookies, and another local port would get the secret.
  "frame-src 'self' blob: data:",
  "object-src 'self' blob: data:",
];

const HEADERS = new Map([
  // Together these two give the page shared memory, which its blocking calls need.
  ['cross-origin-opener-policy', 'same-origin'],
  ['cross-origin-embedder-policy', 'credentialless'],
  ['cross-origin-resource-policy', 'same-origin'],
  ['content-security-policy', CONTENT_POLICY.join('; ')],
  ['x-content-type-options', 'nosniff'],
]);

async function sendDocument(response: http.ServerResponse, build: string, facts: StartFacts) {
  const html = await fs.readFile(path.join(build, 'index.html'), 'utf8');
  // A closing script tag within a value would end the element early. Written as an escape, the
  // character is still the same to a JSON parser.
  const json = JSON.stringify(facts).replaceAll('<', '\\u003c');
  const element = `<script type="application/json" id="${START_FACTS_ID}">${json}</script>`;
  response.writeHead(200, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' });
  // A function, because in a replacement string a $& within the facts would be expanded.
  response.end(html.replace('</head>', () => `${element}</head>`));
}

function createRoutes({ findBuild, readFacts }: PageServerOptions) {
  // Set at each load of the page, so that the files it then asks for come from the same build.
  // Before the first load they get 404.
  let build: string | undefined;
  return async (request: http.IncomingMessage, response: http.ServerResponse) => {
    // Set before any branch, so that the 405 and 404 answers carry them too.
    for (const [name, value] of HEADERS) response.setHeader(name, value);
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://localhost');
    if (request.method !== 'GET') return void response.writeHead(405).end();
    if (pathname === LOCAL_FILE_PATH) return sendLocalMedia(request, response, searchParams.get('path') ?? '');
    if (pathname === PAGE_PATH) {
      build = await findBuild();
      return sendDocument(response, build, readFacts());
    }
    if (!build || !pathname.startsWith(PAGE_PATH)) return void response.writeHead(404).end();
    return sendBuildFile(request, response, build, decodeURIComponent(pathname.slice(PAGE_PATH.length)));
  };
}

/** Serves the page and its link on loopback, to whoever has the secret made here. */
export async function startPageServer(options: PageServerOptions): Promise<PageServer> {
  // Port 0 lets the system choose a free one; it is known only once the server listens, and the
  // origin below needs it.
  const server = http.createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const access: PageAccess = {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    cookie: { name: 'shell', value: randomBytes(32).toString('base64url') },
  };
  // With noServer the upgrade handler below decides who gets a link; a maxPayload of 0 sets no
  // limit to a message's size.
  const links = new WebSocketServer({ noServer: true, perMessageDeflate: false, maxPayload: 0 });
  const route = createRoutes(options);

  server.on('request', (request, response) => {
    if (!isAdmitted(request.headers, access, 'request')) return void response.writeHead(403).end();
    route(request, response).catch((error) => {
      // Once the headers are out, it is a reader that went away: a video does that at every seek.
      if (response.headersSent) return void response.destroy();
      options.log('error', 'main', describeError(error));
      response.writeHead(500, { 'content-type': 'text/plain; charset=utf-8' }).end(String(error));
    });
  });
  server.on('upgrade', (request, socket, head) => {
    if (request.url === LINK_PATH && isAdmitted(request.headers, access, 'webSocket')) {
      links.handleUpgrade(request, socket, head, options.onLink);
    } else {
      // Without an error listener, a connection reset here would be an uncaught error and end the
      // process.
      socket.on('error', () => {}).end('HTTP/1.1 403 Forbidden\r\n\r\n', () => socket.destroy());
    }
  });

  return {
    ...access,
    close() {
      // Upgraded sockets no longer belong to the HTTP server, and closeAllConnections leaves them
      // open.
      for (const link of links.clients) link.terminate();
      server.close().closeAllConnections();
    },
  };
}
