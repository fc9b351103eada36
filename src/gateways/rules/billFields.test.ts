import { sampleBill } from '@tests/support/sampleRecords';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, it } from 'vitest';
import { gatewayPaymentOf, walletOf } from './billFields';

it("names the wallet beside the gateway's payment alone", async () => {
  const { db } = await createTestTerminal();
  const payments = ['Cash', 'Fiuu DuitNow QR', 'Points'].map((payMethodName) => ({ payMethodName, payAmt: 500 }));
  const fields = { paymentGatewayType: 'Fiuu', paymentGatewayTransId: 'R1', paymentGatewayPaymentMethod: 'Boost' };
  const bill = db.write((tx) => tx.create('TransactionV2', sampleBill({ payments, ...fields })));
  expect(bill.payments.map((payment) => walletOf(bill, payment))).toEqual([undefined, 'Boost', undefined]);
});

it.each([
  ['Cash', 2500],
  ['Card', 1500],
])('gives back what it kept of a bill that fell, paid with %s beside it', async (other, amount) => {
  const { db } = await createTestTerminal();
  const payments = [other, 'Fiuu DuitNow QR'].map((payMethodName) => ({ payMethodName, payAmt: 2500 }));
  const fields = { paymentGatewayType: 'Fiuu', quarnSubFuncId: [1, 10], payments, changeAmt: 1000 };
  const bill = db.write((tx) => tx.create('TransactionV2', sampleBill(fields)));
  expect(gatewayPaymentOf(bill)?.amount).toBe(amount);
});
