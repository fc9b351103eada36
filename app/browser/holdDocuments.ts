import type { Debuggee, Events } from './protocol';

export type DocumentJudge = (held: Events['Fetch.requestPaused'], decide: (allowed: boolean) => void) => void;

/** From now on, the request for a document, in whatever frame, waits until `judge` has decided on it. */
export function holdDocuments(page: Debuggee, judge: DocumentJudge): Promise<unknown> {
  page.on('Fetch.requestPaused', (held) => {
    const { requestId } = held;
    judge(held, (allowed) => {
      if (allowed) page.tell('Fetch.continueRequest', { requestId });
      else page.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    });
  });
  return page.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] });
}
