import { type Reply, refusal, startService } from './service';

/** By the first part of the path. Any other gets JSON. */
const REPLIES = new Map<string | undefined, Reply>([
  ['text', { text: 'Thank you' }],
  ['broken', refusal(500, 'Broken')],
  ['silent', 'silent'],
]);

/** An outlet's own web service, which takes any method. */
export async function startWebhookTarget() {
  const service = await startService(
    ({ path }) => REPLIES.get(path.split('/')[1]) ?? { status: 200, body: { received: true } },
  );
  return { service, controls: { webhookRequests: service.requests } };
}
