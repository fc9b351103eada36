import { formatMoney } from '@/core/money';
import type { Notice } from '@/core/notices';
import type { Translate } from '@/resources/texts';
import type { GatewayAttempt, Report } from './attempt';
import { GATEWAYS } from './gateways';

/** Long enough to write a reference down. */
const WARNING_MS = 30_000;

/** The banner for something that happened to an attempt while nobody looked. */
export function wordReport(report: Report, attempt: GatewayAttempt, receiptNo: string, t: Translate): Notice {
  const { gateway, amount, currency, references, failure, sale } = attempt;
  const payment = [receiptNo, GATEWAYS[gateway].type, formatMoney(amount, currency)];
  if (report === 'paidLate' || report === 'refundedLate') {
    const alertType = report === 'paidLate' ? 'success' : 'info';
    const text = report === 'paidLate' && sale?.checked.terms.isSplit ? 'partPaidLate' : report;
    return { title: t(`gateway.${text}`), description: payment.join(' · '), alertType };
  }
  const title = report === 'refundFailed' ? t(GATEWAYS[gateway].refundFailure) : t(`gateway.${report}`);
  // Why a bill stays open is said at its checkout, and may have changed by then.
  const reason = report !== 'notCompleted' && (failure || (report === 'refundFailed' && t('gateway.refundCutOff')));
  const description = [reason, ...payment, references.transId || references.orderId].filter(Boolean).join(' · ');
  return { title, description, alertType: 'warn', duration: WARNING_MS };
}
