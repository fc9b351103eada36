/*
 * Gives screens the operator login, the logout and the clock punch, and words their outcomes as
 * notices. Each hook takes the terminal from context and passes it to the matching operation;
 * login and punch also return whether they succeeded, so a caller can react without knowing the
 * reason.
 */
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { dateText, i18n } from '@/resources/texts';
import { logoutUser, submitOperatorLogin } from '../operations/operatorLogin';
import { clockPunch } from '../operations/timeClock';
import { type LoginRefusal, REFUSAL_NOTICES } from '../rules/loginRefusals';
import type { PunchType, StaffPunchRecord } from '../rules/staffPunches';

const PUNCH_TITLES = { in: 'attendance.clockedInTitle', out: 'attendance.clockedOutTitle' } as const;
const PUNCH_NOTICE_MS = 4000;

/**
 * Refused logins and refused punches both end here. REFUSAL_NOTICES needs an entry for each
 * reason, since destructuring a missing one would throw.
 */
function showRefusal(reason: LoginRefusal): void {
  const { title, alertType } = REFUSAL_NOTICES[reason];
  showNotice({ title: i18n.t(title), alertType });
}

function showPunch({ punchType, operatorName, punchedAt }: StaffPunchRecord, outlet: string): void {
  showNotice({
    title: i18n.t(PUNCH_TITLES[punchType], { name: operatorName }),
    description: i18n.t('attendance.punchedAt', { time: dateText(punchedAt, 'h:mm A'), outlet }),
    alertType: 'success',
    duration: PUNCH_NOTICE_MS,
  });
}

export function useOperatorLogin() {
  const terminal = useTerminal();
  return {
    submitOperatorLogin(pinCode: string): boolean {
      // This calls the imported operation and not the method itself, because a method in an object
      // literal does not bind its own name in its body. The two hooks below rely on the same rule.
      const result = submitOperatorLogin(terminal, pinCode);
      if (!result.ok) showRefusal(result.reason);
      return result.ok;
    },
  };
}

export function useLogoutUser() {
  const terminal = useTerminal();
  return {
    logoutUser(): void {
      if (!logoutUser(terminal)) showNotice({ title: i18n.t('userScreen.logoutPrompt'), alertType: 'error' });
    },
  };
}

export function useClockPunch() {
  const terminal = useTerminal();
  return {
    clockPunch(pin: string, punchType: PunchType): boolean {
      const result = clockPunch(terminal, pin, punchType);
      // The outlet is looked up by the id in the punch, not by the current selection. If it is not
      // found, the notice still appears, with an empty outlet name.
      if (result.ok) showPunch(result.punch, terminal.db.get('OutletV2', result.punch.outletId)?.name ?? '');
      else showRefusal(result.reason);
      return result.ok;
    },
  };
}
