import { appFileSystem, bytesToText, webhookLogPath } from '@/core/desktop';
import { type LogLine, logLinesOf } from '../rules/webhookLog';

/** The file is never cut, so only its end is shown. */
const SHOWN_BYTES = 64 * 1024;

export async function readWebhookLog(): Promise<LogLine[]> {
  if (!(await appFileSystem.exists(webhookLogPath()))) return [];
  const bytes = await appFileSystem.readFileEnd(webhookLogPath(), SHOWN_BYTES);
  const text = bytesToText(bytes, 'utf8');
  const firstWholeLine = bytes.length < SHOWN_BYTES ? 0 : text.indexOf('\n') + 1;
  return logLinesOf(text.slice(firstWholeLine));
}

export async function clearWebhookLog(): Promise<void> {
  if (await appFileSystem.exists(webhookLogPath())) await appFileSystem.writeFile(webhookLogPath(), '');
}
