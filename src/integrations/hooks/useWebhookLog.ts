/*
 * Reads the stored webhook log when the component mounts and again on request.
 */
import { useCallback, useEffect, useState } from 'react';
import { clearWebhookLog, readWebhookLog } from '../operations/webhookLog';
import type { LogLine } from '../rules/webhookLog';

const logFailure = (error: unknown) => console.error('The webhook log cannot be reached:', error);

/** After a failure the lines stay as they were. */
export function useWebhookLog() {
  const [lines, setLines] = useState<LogLine[]>([]);
  // `void` keeps the promise from the effect below, which may return nothing but a cleanup
  // function.
  const refresh = useCallback(() => void readWebhookLog().then(setLines, logFailure), []);
  useEffect(refresh, [refresh]);
  // The lines go only once the stored log is cleared.
  return { lines, refresh, reset: () => void clearWebhookLog().then(() => setLines([]), logFailure) };
}
