import type { Terminal } from '@/core/terminal';
import { logActivity } from '@/sync/operations/activity/activityLog';

const MESSAGES = { outlet: 'Outlet login succeeded.', operator: 'Operator login succeeded.' };

interface LoginDetails {
  outletId?: string;
  operatorId?: string;
  metadata: Record<string, string | number>;
}

/** Notes a successful login in the activity log. Nobody waits for it, and a failure is only warned of. */
export async function logLogin(terminal: Terminal, who: keyof typeof MESSAGES, details: LoginDetails): Promise<void> {
  const { userId, companyId } = terminal.store.getState().outletAuth;
  const { error } = await logActivity(terminal, {
    ...details,
    authUserId: userId,
    companyId,
    surface: `${who}_auth`,
    eventCategory: 'auth',
    eventAction: `${who}_login_success`,
    message: MESSAGES[who],
  });
  if (error) console.warn(`[ActivityLog] ${who} login success logging failed:`, error);
}
