import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import fs from 'node:fs/promises';
import http from 'node:http';
import type { AddressInfo } from 'node:net';
import path from 'node:path';
import { type WebSocket, WebSocketServer } from 'ws';
import { LINK_PATH, LOCAL_FILE_PATH, PAGE_PATH } from '@/core/desktop/paths';
import { START_FACTS_ID, type StartFacts } from '@/core/desktop/shellInterface';
import { isAdmitted, type PageAccess } from './admission';
import { sendBuildFile, sendLocalMedia } from './fileResponses';

export interface PageServerOptions {
  /** The page's build. */
  pageFolder: string;
  readFacts(): StartFacts;
  onLink(socket: WebSocket): void;
}

export interface PageServer extends PageAccess {
  close(): void;
}

const HEADERS = new Map([
  // Together these two give the page shared memory, which its blocking calls need.
  ['cross-origin-opener-policy', 'same-origin'],
  ['cross-origin-embedder-policy', 'credentialless'],
  ['cross-origin-resource-policy', 'same-origin'],
  ['content-security-policy', "script-src 'self' 'wasm-unsafe-eval'; base-uri 'none'; frame-ancestors 'self'"],
  ['x-content-type-options', 'nosniff'],
]);

async function sendDocument(response: http.ServerResponse, { pageFolder, readFacts }: PageServerOptions) {
  const html = await fs.readFile(path.join(pageFolder, 'index.html'), 'utf8');
  const json = JSON.stringify(readFacts()).replaceAll('<', '\\u003c');
  response.writeHead(200, { 'content-type': 'text/html; charset=utf-8', 'cache-control': 'no-store' });
  response.end(
    html.replace('</head>', () => `<script type="application/json" id="${START_FACTS_ID}">${json}</script></head>`),
  );
}

async function answer(request: http.IncomingMessage, response: http.ServerResponse, options: PageServerOptions) {
  for (const [name, value] of HEADERS) response.setHeader(name, value);
  const { pathname, searchParams } = new URL(request.url ?? '', 'http://localhost');
  if (request.method !== 'GET') return void response.writeHead(405).end();
  if (pathname === PAGE_PATH) return sendDocument(response, options);
  if (pathname === LOCAL_FILE_PATH) return sendLocalMedia(request, response, searchParams.get('path') ?? '');
  if (!pathname.startsWith(PAGE_PATH)) return void response.writeHead(404).end();
  return sendBuildFile(request, response, options.pageFolder, decodeURIComponent(pathname.slice(PAGE_PATH.length)));
}

/** Serves the page and its link on loopback, to whoever has the secret made here. */
export async function startPageServer(options: PageServerOptions): Promise<PageServer> {
  const server = http.createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const access: PageAccess = {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    cookie: { name: 'shell', value: randomBytes(32).toString('base64url') },
  };
  const links = new WebSocketServer({ noServer: true, perMessageDeflate: false, maxPayload: 0 });

  server.on('request', (request, response) => {
    if (!isAdmitted(request.headers, access, 'request')) response.writeHead(403).end();
    else answer(request, response, options).catch(() => response.destroy());
  });
  server.on('upgrade', (request, socket, head) => {
    if (request.url === LINK_PATH && isAdmitted(request.headers, access, 'webSocket')) {
      links.handleUpgrade(request, socket, head, options.onLink);
    } else {
      socket.on('error', () => {}).end('HTTP/1.1 403 Forbidden\r\n\r\n', () => socket.destroy());
    }
  });

  return {
    ...access,
    close() {
      for (const link of links.clients) link.terminate();
      server.close().closeAllConnections();
    },
  };
}
