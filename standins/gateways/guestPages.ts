import type { Call } from '../http';
import { escapeMarkup } from '../http';
import type { Ending, Payment } from './ledger';
import type { Scene } from './route';

interface Page {
  status: number;
  headers: Record<string, string>;
  text: string;
}

const CHOICES: [Ending, string][] = [
  ['paid', 'Pay'],
  ['refused', 'Refuse'],
  ['expired', 'Let it expire'],
];
const STYLE = `body{font:18px system-ui,sans-serif;max-width:36rem;margin:2rem auto;padding:0 1rem;color:#1c2430}
  article{border:1px solid #d5dae1;border-radius:12px;padding:1rem 1.25rem;margin:1rem 0}h2{margin:0}p{color:#566070}
  button{font:inherit;min-height:48px;padding:0 1.25rem;margin-right:.5rem;border:0;border-radius:8px;background:#e6e9ee}
  button[value=paid]{background:#17663a;color:#fff}`;

const redirect = (location: string): Page => ({ status: 303, headers: { location }, text: '' });

function page(title: string, content: string, head = ''): Page {
  const text = `<!doctype html><meta charset="utf-8">${head}<title>${title}</title><style>${STYLE}</style><h1>${title}</h1>${content}`;
  return { status: 200, headers: { 'content-type': 'text/html; charset=utf-8' }, text };
}

function card({ gateway, id, reference, amount, refunded, currency, state }: Payment): string {
  const money = (minor: number) => `${escapeMarkup(currency)} ${currency === 'IDR' ? minor : (minor / 100).toFixed(2)}`;
  const buttons = CHOICES.map(([ending, label]) => `<button name="ending" value="${ending}">${label}</button>`);
  const form = `<form method="post"><input type="hidden" name="id" value="${id}">${buttons.join('')}</form>`;
  const result = `<strong>${state}${refunded ? `, ${money(refunded)} refunded` : ''}</strong>`;
  return `<article><h2>${money(amount)}</h2><p>${gateway} · ${escapeMarkup(reference)}</p>${state === 'open' ? form : result}</article>`;
}

function hostedPage(payment: Payment): Page {
  if (payment.state === 'open') return page('Stand-in checkout', card(payment));
  const status = payment.state === 'paid' ? 'SUCCESS' : 'FAILED';
  return redirect(`${payment.redirectUrl}?orderId=${encodeURIComponent(payment.reference)}&status=${status}`);
}

async function codePicture(value: string): Promise<Page> {
  const [{ createElement }, { renderToStaticMarkup }, { QRCodeSVG }] = await Promise.all([
    import('react'),
    import('react-dom/server'),
    import('qrcode.react'),
  ]);
  // The customer display opens it as a page, whose middle it should take.
  const asPage = { xmlns: 'http://www.w3.org/2000/svg', style: { width: '100%', height: '100%' } };
  const code = createElement(QRCodeSVG, { value, size: 300, marginSize: 4, ...asPage });
  return { status: 200, headers: { 'content-type': 'image/svg+xml' }, text: renderToStaticMarkup(code) };
}

/** What a person sees: all payments to play the guest with, the hosted page, where that lands, and the codes. */
export function guestPage(
  { method, path, query, body }: Call,
  { ledger, address }: Scene,
): Page | Promise<Page> | undefined {
  if (method === 'POST' && ['/guest', '/v4/checkout'].includes(path)) {
    const payment = ledger.find({ id: String(Reflect.get(Object(body), 'id')) });
    const [ending] = CHOICES.find(([choice]) => choice === Reflect.get(Object(body), 'ending')) ?? [];
    if (payment && ending) ledger.end(payment, ending);
    return redirect(`${path}?${query}`);
  }
  if (path === '/guest') {
    const cards = [...ledger.payments].reverse().map(card).join('');
    return page('Be the guest', cards || '<p>No payment yet.</p>', '<meta http-equiv="refresh" content="3">');
  }
  if (path === '/landing') return page('Thank you', '');
  const payment = ledger.find({ id: query.get('checkoutId') ?? query.get('id') ?? '' });
  if (payment && path === '/v4/checkout') return hostedPage(payment);
  return payment && path === '/code' ? codePicture(`${address}/guest#${payment.id}`) : undefined;
}
