import { sampleBill } from '@tests/support/sampleRecords';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, it } from 'vitest';
import { walletOf } from './billFields';

it("names the wallet beside the gateway's payment alone", async () => {
  const { db } = await createTestTerminal();
  const payments = ['Cash', 'Fiuu DuitNow QR', 'Points'].map((payMethodName) => ({ payMethodName, payAmt: 500 }));
  const fields = { paymentGatewayType: 'Fiuu', paymentGatewayTransId: 'R1', paymentGatewayPaymentMethod: 'Boost' };
  const bill = db.write((tx) => tx.create('TransactionV2', sampleBill({ payments, ...fields })));
  expect(bill.payments.map((payment) => walletOf(bill, payment))).toEqual([undefined, 'Boost', undefined]);
});
