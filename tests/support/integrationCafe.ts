import { connectShell } from '@/core/desktop/connection';
import { collectNotices } from './printingCafe';
import { openTwoTerminals } from './twoTerminals';

/** Two café terminals and the banners that they show. Files, such as the webhook log, are the first one's. */
export async function openIntegrationCafe(options?: Parameters<typeof openTwoTerminals>[0]) {
  const setting = await openTwoTerminals(options);
  connectShell(setting.a.shell.shell);
  return { ...setting, notices: collectNotices() };
}
