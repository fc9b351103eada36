import type { HttpRequest, Shell } from './shellInterface';

/** A body up to this size is fetched whether or not anybody reads it, which frees its connection. */
const READ_AHEAD_BYTES = 1 << 20;

async function toHttpRequest(input: RequestInfo | URL, init: RequestInit): Promise<HttpRequest> {
  const base = input instanceof Request ? input : undefined;
  // Not `new Request(input, init)`: that drops the headers which a web page may not set.
  const headers = new Headers(init.headers ?? base?.headers);
  const content = init.body == null ? (base?.body ? base : undefined) : new Response(init.body);
  const contentType = content?.headers.get('content-type');
  if (contentType && !headers.has('content-type')) headers.set('content-type', contentType);
  return {
    url: base?.url ?? String(input),
    method: init.method ?? base?.method ?? 'GET',
    headers: [...headers],
    body: content && new Uint8Array(await content.arrayBuffer()),
    redirect: init.redirect ?? base?.redirect,
  };
}

/** `fetch` as the shell does it: any origin, every header, real statuses. It fails in the ways that `fetch` does. */
export function fetchOf(shell: Shell): typeof fetch {
  return async (input, init = {}) => {
    const signal = init.signal ?? (input instanceof Request ? input.signal : undefined);
    const request = await toHttpRequest(input, init);
    if (/^(data|blob):/i.test(request.url)) return fetch(input, init);
    if (signal?.aborted) throw signal.reason;

    const id = crypto.randomUUID();
    let failBody: ((reason: unknown) => void) | undefined;
    const release = () => signal?.removeEventListener('abort', cancel);
    const cancel = () => {
      release();
      failBody?.(signal?.reason);
      shell.call('http:cancel', id).catch(() => {});
    };
    const fail = (cause: Error): never => {
      release();
      throw signal?.aborted ? signal.reason : new TypeError(`Failed to fetch: ${cause.message}`, { cause });
    };
    signal?.addEventListener('abort', cancel);

    const { url, redirected, hasBody, ...head } = await shell.call('http:start', id, request).catch(fail);
    if (signal?.aborted) throw signal.reason;
    if (!hasBody) release();
    const source: UnderlyingDefaultSource<Uint8Array> = {
      start(controller) {
        failBody = (reason) => controller.error(reason);
      },
      async pull(controller) {
        const piece = await shell.call('http:read', id).catch(fail);
        if (piece) return controller.enqueue(piece);
        release();
        controller.close();
      },
      cancel,
    };
    const body = hasBody
      ? new ReadableStream(source, { highWaterMark: READ_AHEAD_BYTES, size: (piece) => piece.length })
      : null;
    return Object.defineProperties(new Response(body, head), {
      url: { value: url },
      redirected: { value: redirected },
    });
  };
}
