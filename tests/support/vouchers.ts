import type { Values } from '@standins/index';
import { onTestFinished } from 'vitest';
import { createVoucherSession } from '@/checkout/operations/voucherSession';
import type { Terminal } from '@/core/terminal';
import { syncVouchersSupa } from '@/sync/operations/vouchers/campaignPull';
import { sampleMember } from './sampleRecords';
import { openTwoTerminals } from './twoTerminals';

export const REDEEM_PATH = '/rest/v1/rpc/redeem_vouchers';

/** Two terminals of the café that know one member and these campaigns: combinable and unlimited, unless they say otherwise. */
export async function openVoucherCafe(campaigns: Values<'vouchers'>[], options?: { schema: string }) {
  const cafe = await openTwoTerminals(options);
  const { world, company, a, b } = cafe;
  const rows = campaigns.map((campaign) => ({ isAllowStacking: true, isUnlimited: true, ...campaign }));
  const ids = world.seed(company, 'vouchers', rows).map(({ id }) => id);
  const memberId = crypto.randomUUID();
  world.seed(company, 'membership', [{ id: memberId, name: 'Ann' }]);
  for (const terminal of [a, b]) {
    terminal.db.write((tx) => tx.create('Membership', sampleMember({ id: memberId, isSynced: true })));
    await syncVouchersSupa(terminal);
  }
  return {
    ...cafe,
    ids,
    voucherId: ids[0] ?? '',
    memberId,
    remoteUses: () => world.rows(company, 'voucher_redemption'),
  };
}

/** The vouchers of a checkout without its screen, and the reasons that it has announced. */
export function openCheckoutVouchers(terminal: Terminal) {
  const session = createVoucherSession(terminal);
  const announced: string[] = [];
  const close = session.start({ onChange() {}, onRefusal: ({ reason }) => announced.push(reason) });
  onTestFinished(close);
  return { ...session.actions, view: session.view, announced, close };
}
