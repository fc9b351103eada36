/*
 * Checks what is read back from a bill's gateway fields: which payment the reported wallet belongs
 * to, and how much of the gateway's money the bill kept. Both tests write a sample bill to a test
 * terminal's database and put the created record through the rules.
 */
import { sampleBill } from '@tests/support/sampleRecords';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, it } from 'vitest';
import { gatewayPaymentOf, walletOf } from './billFields';

it("names the wallet beside the gateway's payment alone", async () => {
  const { db } = await createTestTerminal();
  const payments = ['Cash', 'Fiuu DuitNow QR', 'Points'].map((payMethodName) => ({ payMethodName, payAmt: 500 }));
  const fields = { paymentGatewayType: 'Fiuu', paymentGatewayTransId: 'R1', paymentGatewayPaymentMethod: 'Boost' };
  function walletsWith(paymentGatewayTransStatus: string | null) {
    const values = sampleBill({ payments, ...fields, paymentGatewayTransStatus });
    const bill = db.write((tx) => tx.create('TransactionV2', values));
    return bill.payments.map((payment) => walletOf(bill, payment));
  }
  // Upper or lower case makes no difference, and a refund, done or failed, still proves that money
  // came. Only the title with "Fiuu" in it gets the wallet.
  for (const status of ['Success', 'settlement', 'FULL_REFUNDED', 'Refund failed'])
    expect(walletsWith(status)).toEqual([undefined, 'Boost', undefined]);
  for (const status of [null, '', 'pending', 'Failed', 'CANCELLED'])
    expect(walletsWith(status)).toEqual([undefined, undefined, undefined]);
});

it.each([
  ['Cash', 1000, 2500],
  ['Cash', 3000, 2000],
  ['Card', 1000, 1500],
])(
  'gives back what it kept of a bill that fell, paid with %s beside it, with %i as change',
  async (other, changeAmt, amount) => {
    const { db } = await createTestTerminal();
    const payments = [other, 'Fiuu DuitNow QR'].map((payMethodName) => ({ payMethodName, payAmt: 2500 }));
    const charge = { paymentGatewayType: 'Fiuu', paymentGatewayTransStatus: 'Success' };
    const fields = { ...charge, quarnSubFuncId: [1, 10], payments, changeAmt };
    const bill = db.write((tx) => tx.create('TransactionV2', sampleBill(fields)));
    // Cash covers change first: 1000 out of 2500 in cash leaves the gateway's 2500 whole, while
    // 3000 takes 500 from it. Card gives no change, so all 1000 comes off.
    expect(gatewayPaymentOf(bill)?.amount).toBe(amount);
  },
);
