import type { IncomingMessage, Server, ServerResponse } from 'node:http';

export type Json = string | number | boolean | null | Json[] | JsonObject;
export interface JsonObject {
  [key: string]: Json;
}

export function isObject(value: Json | undefined): value is JsonObject {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export const asObject = (value: Json | undefined): JsonObject => (isObject(value) ? value : {});
export const asText = (value: Json | undefined): string => (typeof value === 'string' ? value : '');
export const asList = (value: Json | undefined): Json[] => (Array.isArray(value) ? value : []);

export const escapeMarkup = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/** A request, read to its end. */
export interface Call {
  method: string;
  path: string;
  query: URLSearchParams;
  headers: Record<string, string>;
  /** Undefined when the request carries neither JSON nor a form. */
  body: Json | undefined;
}

export interface Answer {
  status: number;
  body?: unknown;
  headers?: Record<string, string>;
}

/** Thrown anywhere below a server to end the request with this answer. */
export class Refusal extends Error {
  constructor(readonly answer: Answer) {
    super(JSON.stringify(answer.body));
  }
}

export function parseJson(text: string): Json | undefined {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export async function readCall(request: IncomingMessage): Promise<Call> {
  const chunks: Buffer[] = [];
  for await (const chunk of request) chunks.push(chunk);
  const { pathname, searchParams } = new URL(`http://standin${request.url}`);
  const text = Buffer.concat(chunks).toString();
  const isForm = request.headers['content-type']?.startsWith('application/x-www-form-urlencoded');
  return {
    method: request.method ?? 'GET',
    path: pathname,
    query: searchParams,
    headers: Object.fromEntries(Object.entries(request.headers).map(([name, value]) => [name, String(value)])),
    body: parseJson(text) ?? (isForm ? Object.fromEntries(new URLSearchParams(text)) : undefined),
  };
}

/** Sends the status and headers, and returns the body that they promise. */
export function sendHead(response: ServerResponse, { status, body, headers }: Answer): Buffer {
  const bytes = Buffer.from(body === undefined ? '' : JSON.stringify(body));
  const content = bytes.length ? { 'content-type': 'application/json; charset=utf-8' } : {};
  response.writeHead(status, { ...content, 'content-length': bytes.length, ...headers });
  return bytes;
}

export function send(response: ServerResponse, answer: Answer): void {
  response.end(sendHead(response, answer));
}

/** Listens on a free loopback port and returns the address. */
export async function listen(server: Server, scheme = 'http'): Promise<string> {
  // Closing an idle connection races with the client's next request, which would fail for no reason a test chose.
  server.keepAliveTimeout = 0;
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(0, '127.0.0.1', resolve));
  const address = server.address();
  if (typeof address !== 'object' || !address) throw new Error('The server has no port.');
  return `${scheme}://127.0.0.1:${address.port}`;
}

export function close(server: Server): Promise<void> {
  return new Promise((resolve) => {
    server.close(() => resolve());
    server.closeAllConnections();
  });
}
