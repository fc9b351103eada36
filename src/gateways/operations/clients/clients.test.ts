/*
 * Runs the gateway clients against a simulated café with simulated gateways, after first checking
 * the RSA helper on its own. The failure table drives a charge through the whole terminal and
 * looks at the attempt, the gateway's payments and the bill. The last two tests call single client
 * functions directly, because they need a payment that is still open or settings of their own.
 * Each test that needs a café opens a new one, so no payments or changed credentials carry over.
 */
import { createPrivateKey, createVerify } from 'node:crypto';
import { newKeyPair } from '@standins/gateways/merchants';
import { acceptanceKeys } from '@standins/gateways/yeahPay';
import { order } from '@tests/support/cafe';
import { charge, openGatewayCafe, reaches, runGateways } from '@tests/support/gateways';
import { PATIENT } from '@tests/support/twoTerminals';
import { expect, test } from 'vitest';
import { generateDuitNowQRCode_RM, getCredentials_RM } from './revenueMonster';
import { RsaCrypto } from './rsaCrypto';
import { getYeahPayPaymentRequest } from './yeahPay';

test.each(['pkcs1', 'pkcs8'] as const)('RSA works with a %s key', async (type) => {
  // The pair's key is exported again in the PEM form under test, so both forms belong to the same
  // public key.
  const { publicKey, ...pair } = newKeyPair();
  const privateKey = String(createPrivateKey(pair.privateKey).export({ type, format: 'pem' }));
  const text = '灯笼 & Lime';
  const signature = await RsaCrypto.signPKCS1v15(text, undefined, privateKey);
  // Node's own verifier judges the signature first, since a helper checked only against itself
  // could be wrong both ways and still agree.
  expect(createVerify('RSA-SHA256').update(text).verify(publicKey, signature, 'base64')).toBe(true);
  expect(await RsaCrypto.verifyPKCS1v15(signature, text, 'SHA256', publicKey)).toBe(true);
  // A signature for another text has to give false rather than throw.
  expect(await RsaCrypto.verifyPKCS1v15(signature, 'other', 'SHA256', publicKey)).toBe(false);
  expect(await RsaCrypto.decrypt(await RsaCrypto.encrypt(text, publicKey), privateKey)).toBe(text);
  const sealed = await RsaCrypto.encryptOAEP(text, '', 'SHA1', publicKey);
  expect(await RsaCrypto.decryptOAEP(sealed, '', 'SHA1', privateKey)).toBe(text);
  await expect(RsaCrypto.signPKCS1v15(text, 'SHA256', 'no key')).rejects.toThrow();
});

// Currency cases stop before any request, while credential cases stop at different depths: an
// empty store_id when it is read, 'x' when signing, and a readable key of a foreign pair only at
// the gateway.
test.each([
  ['Revenue Monster', 'SGD', {}, 'Unsupported currency: SGD'],
  ['Fiuu', 'IDR', {}, 'Unsupported currency: IDR'],
  ['Midtrans', 'MYR', {}, 'Unsupported currency: MYR'],
  ['Revenue Monster', 'MYR', { store_id: '' }, 'Revenue Monster credentials incomplete: store_id'],
  ['Revenue Monster', 'MYR', { private_key: 'x' }, 'Revenue Monster credentials unreadable: private_key'],
  ['Revenue Monster', 'MYR', { private_key: newKeyPair().privateKey }, 'Invalid signature'],
  ['Fiuu', 'MYR', { secret_key: 'wrong' }, '40103 Invalid signature'],
  ['Midtrans', 'IDR', { secret_key: 'wrong' }, 'Unknown server key'],
  ['YeahPay', 'MYR', { secret_key: 'wrong' }, 'Unknown device'],
])('%s in %s fails with its reason and leaves the bill alone (%#)', async (title, currency, changes, failure) => {
  const { a, world } = await openGatewayCafe(currency, title === 'Midtrans' ? 'IDR' : 'MYR');
  runGateways(a);
  // The changes go to the methods of every gateway, so whichever one the title picks is affected.
  for (const id of a.db.query('PaymentMethodV2').keys()) a.db.write((tx) => tx.update('PaymentMethodV2', id, changes));
  const billId = order(a, 1, { itemId: 'rice', qty: 1 });
  const attempt = charge(a, title);
  await reaches(attempt, 'failed');
  expect(attempt.current().failure).toBe(failure);
  expect(world.gatewayPayments()).toEqual([]);
  expect(a.db.get('TransactionV2', billId)).toMatchObject({ gatewayAttempt: null, paymentGatewayType: null });
});

test('a DuitNow code is asked for an open payment, and a missing address is named', async () => {
  const { a, world } = await openGatewayCafe();
  runGateways(a);
  order(a, 1, { itemId: 'rice', qty: 1 });
  const attempt = charge(a, 'Revenue Monster');
  // Waiting means the checkout exists, so its id can be taken from the gateway's payments below.
  await reaches(attempt, 'waiting');
  const paid = attempt.current();
  const token = await getCredentials_RM(a, paid);
  const reply = await generateDuitNowQRCode_RM(a, paid, token, world.gatewayPayments()[0]!.id);
  expect(reply).toMatchObject({ code: 'SUCCESS' });
  const config = { ...a.config, REVENUE_MONSTER_OAUTH_BASE: '' };
  await expect(getCredentials_RM({ ...a, config }, paid)).rejects.toThrow('REVENUE_MONSTER_OAUTH_BASE is not set');
});

test("YeahPay opens the direct request's envelope", async () => {
  const { a, world, methods } = await openGatewayCafe();
  const { client_id, store_id, secret_key } = methods.find(({ name }) => name?.includes('YeahPay'))!;
  const device = { YEAHPAY_APP_ID: client_id!, YEAHPAY_DEVICE_SERIAL: store_id!, YEAHPAY_SALT: secret_key! };
  const config = { ...a.config, ...device, YEAHPAY_PUBLIC_KEY: acceptanceKeys().publicKey };
  // Not awaited yet: the payment has to be seen open and then ended while this request is under
  // way.
  const answer = getYeahPayPaymentRequest({ ...a, config }, { amount: 1250, currency: 'SGD' });
  await expect.poll(world.gatewayPayments, PATIENT).toMatchObject([{ amount: 1250 }]);
  world.endGatewayPayment('paid');
  expect(await answer).toMatchObject({ success: true, status: 200 });
});
