/*
 * Answers requests with files from disk. sendLocalMedia and sendBuildFile first decide whether the
 * file may be sent and with which type, then both hand over to sendFile, which checks that it
 * exists, works out the byte range and streams it.
 */
import fs from 'node:fs';
import type { IncomingMessage, ServerResponse } from 'node:http';
import path from 'node:path';
import { pipeline } from 'node:stream/promises';
import { MEDIA_TYPES } from '@/core/desktop/mediaTypes';

const BUILD_TYPES: typeof MEDIA_TYPES = {
  ...MEDIA_TYPES,
  '.css': 'text/css',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
};

const extensionOf = (file: string) => path.extname(file).toLowerCase();

/** Both ends included. Null for the whole file, which also answers every form of the header but a single range. */
function rangeOf(header: string | undefined, size: number): { start: number; end: number } | null {
  // With 1000 bytes, bytes=900- gives 900 to 999, bytes=0-4999 is cut to 0 to 999, and bytes=-200
  // means the last 200, 800 to 999.
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (first) return { start: Number(first), end: Math.min(last ? Number(last) : size, size - 1) };
  return last ? { start: Math.max(size - Number(last), 0), end: size - 1 } : null;
}

async function sendFile(request: IncomingMessage, response: ServerResponse, file: string, type: string) {
  const facts = await fs.promises.stat(file).catch(() => undefined);
  if (!facts?.isFile()) return void response.writeHead(404).end();
  const range = rangeOf(request.headers.range, facts.size);
  // Happens when the range begins past the end, and for any range of an empty file, whose end is
  // -1.
  if (range && range.start > range.end) {
    return void response.writeHead(416, { 'content-range': `bytes */${facts.size}` }).end();
  }
  response.writeHead(range ? 206 : 200, {
    'content-type': type,
    'accept-ranges': 'bytes',
    'content-length': range ? range.end - range.start + 1 : facts.size,
    ...(range && { 'content-range': `bytes ${range.start}-${range.end}/${facts.size}` }),
  });
  // createReadStream includes its end, as the range does; an empty object reads the whole file.
  await pipeline(fs.createReadStream(file, range ?? {}), response);
}

export async function sendLocalMedia(request: IncomingMessage, response: ServerResponse, file: string) {
  const type = MEDIA_TYPES[extensionOf(file)];
  if (!type || !path.isAbsolute(file)) return void response.writeHead(403).end();
  await sendFile(request, response, file, type);
}

export async function sendBuildFile(request: IncomingMessage, response: ServerResponse, folder: string, name: string) {
  const file = path.resolve(folder, name);
  // The separator matters: without it a name like ../build2/a.js would pass for a folder called
  // build.
  if (!file.startsWith(path.resolve(folder) + path.sep)) return void response.writeHead(404).end();
  await sendFile(request, response, file, BUILD_TYPES[extensionOf(file)] ?? 'application/octet-stream');
}
