import { escapeMarkup } from '../http';

/** What a guest sees after scanning the code: a button, or what became of the request. */
export function requestPage(receiptNo: string, status: string): string {
  const content = status
    ? `<p>Your e-Invoice: <b>${escapeMarkup(status)}</b></p>`
    : '<form method="post"><button style="font: inherit; padding: 12px 20px">Request the e-Invoice</button></form>';
  return `<!doctype html>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>e-Invoice</title>
<body style="font: 18px system-ui; max-width: 24em; margin: 3em auto; text-align: center">
<h1>e-Invoice</h1>
<p>Bill ${escapeMarkup(receiptNo)}</p>
${content}`;
}
