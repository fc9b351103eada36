import { order, pay, payPart, table } from '@tests/support/cafe';
import { openIntegrationCafe } from '@tests/support/integrationCafe';
import { expect, it, onTestFinished } from 'vitest';
import { transItemsOf } from '@/core/database';
import { webhookLogger } from '@/core/desktop';
import { ADD_WEBHOOK_ITEM, type Webhook, type WebhookTrigger } from '@/core/store';
import { updateTransactionRemark } from '@/sales/operations/billCorrections';
import { createTransaction } from '@/sales/operations/billCreation';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { completeTransaction_grabfood } from '@/sales/operations/grabFood';
import { deleteTransItem, updateTransItem, updateTransItemStatus } from '@/sales/operations/orderLines';
import { mergeTransactionTable, updateTransactionTable } from '@/sales/operations/tableMoves';
import { WEBHOOK_TRIGGERS } from '../rules/webhookForm';
import { clearWebhookLog, readWebhookLog } from './webhookLog';
import { startWebhooks } from './webhookSender';

async function setUp() {
  const { world, a, notices } = await openIntegrationCafe();
  onTestFinished(startWebhooks(a));
  const target = world.integrations.webhookTarget;
  /** `fields` maps each field to the name it is sent under. */
  function addWebhook(triggerType: WebhookTrigger, fields: Record<string, string>, more: Partial<Webhook> = {}) {
    const jsonSettings = Object.entries(fields).map(([propertyTitle, value], index) => ({
      key: index + 1,
      propertyTitle,
      isEnable: true,
      value,
    }));
    const webhook = { titleName: 'Orders', urlType: 'POST', urlLink: target, isActive: true } as const;
    a.store.dispatch(ADD_WEBHOOK_ITEM({ ...webhook, triggerType, jsonSettings, ...more }));
  }
  const bodies = () => world.webhookRequests().map(({ body }) => body);
  const linesOf = (billId: string) => transItemsOf(a.db, billId).all();
  return { world, a, notices, target, addWebhook, bodies, linesOf };
}

const loggedTexts = async () => (await readWebhookLog()).map(({ text }) => text).reverse();

it("tells a bill's story in order, each step as it then stood", async () => {
  const { a, addWebhook, bodies, linesOf } = await setUp();
  for (const trigger of WEBHOOK_TRIGGERS) addWebhook(trigger, { status: trigger, qty: '', tableName: 'table' });

  const billId = order(a, 1, { itemId: 'rice', qty: 3 }, { itemId: 'tea', qty: 1 });
  const [rice, tea] = linesOf(billId);
  updateTransItem(a, { ...rice!, qty: 2 });
  deleteTransItem(a, tea!);
  updateTransactionTable(a, billId, table(2));
  pay(a);
  updateTransactionStatus(a, billId, 'Refunded');

  await expect.poll(bodies).toEqual([
    { 'Transaction created': 'Unpaid', table: '1' },
    { 'Item created': 'Unpaid', qty: 3 },
    { 'Item created': 'Unpaid', qty: 1 },
    { 'Item updated': 'Unpaid', qty: 2 },
    { 'Item created': 'Voided', qty: 1 },
    { 'Item deleted': 'Voided', qty: 1 },
    { 'Transaction updated': 'Unpaid', table: '2' },
    { 'Transaction updated': 'Paid', table: '2' },
    { 'Transaction updated': 'Refunded', table: '2' },
  ]);
});

it('reports both bills of a merge, and keeps quiet about what is no trigger, a test or offline', async () => {
  const { a, addWebhook, bodies, linesOf } = await setUp();
  addWebhook('Transaction updated', { tableName: '', status: '' });
  addWebhook('Item deleted', { id: '' });

  updateTransactionRemark(a, createTransaction(a, table(9), { isTest: true }).id, 'Practice');
  const grabItems = [{ plu_number: 'RICE', quantity: 1, price: 1 }];
  const other_info = { price: { subtotal: 1 } };
  completeTransaction_grabfood(a, { order_id: 1, external_outlet_id: 1, order_items: grabItems, other_info });
  const emptied = order(a, 1, { itemId: 'rice', qty: 1 });
  updateTransItemStatus(a, emptied, 'Voided');
  await a.setNetwork('down');
  updateTransactionRemark(a, emptied, 'Unheard');
  await a.setNetwork('up');
  payPart(a, linesOf(order(a, 3, { itemId: 'tea', qty: 1 })));
  mergeTransactionTable(a, [order(a, 2, { itemId: 'rice', qty: 1 })], 'table-1');

  const heard = () => bodies().map((body) => Object.values(body ?? {}).join(' '));
  await expect.poll(() => heard().sort()).toEqual(['1 Unpaid', '2 Transferred', '3 Paid']);
});

it('sends lines without the way back, and nothing that belongs to the terminal alone', async () => {
  const { a, addWebhook, bodies } = await setUp();
  addWebhook('Transaction updated', { transItems: '', endDatetime: '', gatewayAttempt: '' });
  order(a, 1, { itemId: 'rice', qty: 1 });
  const { endDatetime } = pay(a);

  await expect
    .poll(bodies)
    .toEqual([{ endDatetime: endDatetime.toISOString(), transItems: [expect.objectContaining({ pluNo: 'RICE' })] }]);
  expect(JSON.stringify(bodies())).not.toMatch(/"(transaction|kitchenSentAt|kitchenLineId|splitFromId)"/);
});

it('calls only complete webhooks, gives GET no body, and waits for no other', async () => {
  const { world, a, target, addWebhook } = await setUp();
  addWebhook('Item created', { qty: '' }, { urlLink: `${target}/silent` });
  addWebhook('Item created', { qty: '' }, { urlLink: `${target}/off`, isActive: false });
  addWebhook('Item created', {}, { urlLink: `${target}/empty` });
  addWebhook('Item created', { qty: '' }, { urlLink: target.replace('http', 'ftp') });
  addWebhook('item created' as WebhookTrigger, { qty: '' }, { urlLink: `${target}/get`, urlType: 'GET' });
  order(a, 1, { itemId: 'rice', qty: 1 });

  await expect.poll(loggedTexts).toContain(`INFO : Webhook sent to ${target}/get:`);
  expect((await loggedTexts()).filter((text) => text.includes('Start'))).toHaveLength(2);
  expect(world.webhookRequests().find(({ path }) => path === '/get')).toMatchObject({
    method: 'GET',
    headers: { 'content-type': 'application/json' },
    body: undefined,
  });
});

it.each([
  ['/text', (address: string) => [`INFO : Webhook sent to ${address}: Thank you`]],
  ['/json', (address: string) => [`INFO : Webhook sent to ${address}:`, '{', '  "received": true', '}']],
  ['/broken', (address: string) => [`ERROR : Failed to send webhook to ${address}: Internal Server Error`]],
])('logs the answer of %s without the key, and shows no banner', async (path, ending) => {
  const { a, notices, target, addWebhook } = await setUp();
  addWebhook('Item created', { qty: '' }, { urlLink: `${target}${path}?key=secret`, urlType: 'PATCH' });
  order(a, 1, { itemId: 'rice', qty: 1 });

  const beginning = ['INFO : Webhook API Start: Orders - Item created', 'INFO : Webhook API Sent, HTTP method: PATCH'];
  await expect.poll(loggedTexts).toEqual([...beginning, ...ending(target + path)]);
  expect(notices).toEqual([]);
});

it('reads whole lines from the end of a long log, and empties it', async () => {
  await setUp();
  expect(await readWebhookLog()).toEqual([]);
  await webhookLogger.info('é'.repeat(200_000));
  await webhookLogger.info('last');
  expect(await readWebhookLog()).toEqual([{ time: expect.stringMatching(/^20.{17}$/), text: 'INFO : last' }]);
  await clearWebhookLog();
  expect(await readWebhookLog()).toEqual([]);
});
