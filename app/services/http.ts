import net from 'node:net';
import type { PageService } from './service';

// Node abandons each but the last address of a name after 250 ms. On a slow line, that leaves only the IPv6 ones.
net.setDefaultAutoSelectFamilyAttemptTimeout(2000);

/** Node's own limit is five minutes, and a card terminal's forwarder answers only when the guest has finished. */
const ANSWER_LIMIT_MS = 15 * 60_000;

interface Dispatcher {
  dispatch(options: object, handler: unknown): boolean;
}

/** Node's `fetch` has no option for that limit, but the dispatcher that it keeps under this name takes one. */
const patientDispatcher: Dispatcher = {
  dispatch(options, handler) {
    const standard: Dispatcher = Reflect.get(globalThis, Symbol.for('undici.globalDispatcher.1'));
    return standard.dispatch({ ...options, headersTimeout: ANSWER_LIMIT_MS }, handler);
  },
};

interface OpenRequest {
  controller: AbortController;
  body?: ReadableStreamDefaultReader<Uint8Array>;
}

export function createHttpService(): PageService<'http'> {
  const requests = new Map<string, OpenRequest>();

  const cancel = (id: string) => {
    requests.get(id)?.controller.abort();
    requests.delete(id);
  };
  /** Node says only "fetch failed"; the reason is in the cause. */
  const failing = (id: string) => (error: Error) => {
    cancel(id);
    throw error.cause ?? error;
  };

  return {
    calls: {
      async 'http:start'(id, { url, ...init }) {
        const request: OpenRequest = { controller: new AbortController() };
        requests.set(id, request);
        const options = { ...init, signal: request.controller.signal, dispatcher: patientDispatcher };
        const response = await fetch(url, options).catch(failing(id));
        request.body = response.body?.getReader();
        if (!request.body) requests.delete(id);
        return {
          url: response.url,
          status: response.status,
          statusText: response.statusText,
          headers: [...response.headers],
          redirected: response.redirected,
          hasBody: request.body !== undefined,
        };
      },
      async 'http:read'(id) {
        const body = requests.get(id)?.body;
        if (!body) throw new Error('The request was cancelled');
        const { done, value } = await body.read().catch(failing(id));
        if (done) requests.delete(id);
        return value ?? null;
      },
      'http:cancel': cancel,
    },
    dispose: () => [...requests.keys()].forEach(cancel),
  };
}
