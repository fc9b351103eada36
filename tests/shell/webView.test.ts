/*
 * Drives a web view inside the desktop test page and checks it from three sides: the reports that
 * the page collects, the pixels on the view's canvas and the requests that a local gateway notes.
 * One program serves all the tests, so after each of them the view is taken away, its browser has
 * to end and the reports are emptied. A test shows a source, waits for its end report and mostly
 * for its colour too, sends input, and then reads what was reported or requested.
 */
import fs from 'node:fs';
import type http from 'node:http';
import path from 'node:path';
import { closedPort, serveHttp } from '@tests/support/localServers';
import type { Program } from '@tests/support/program';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import type { DesktopWebViewProps } from '@/core/desktop';
import { fakeSystemBrowser } from './fakeSystemBrowser';
import { eventually, startDesktopPage } from './startDesktopPage';

const systemBrowser = fakeSystemBrowser();
let program: Program;
beforeAll(async () => {
  program = await startDesktopPage({ env: systemBrowser.env });
});
afterAll(async () => {
  await program.dispose();
  systemBrowser.remove();
});
afterEach(async () => {
  await program.page.evaluate(() => testPage.showWebView());
  // The view's browser ends with it, and takes its profile along.
  await vi.waitUntil(() => fs.readdirSync(path.join(program.folder, 'browser')).length === 1, 30_000);
  // Reports left over here would satisfy the waits of the next test too early.
  await takeReports();
});

const show = (props: DesktopWebViewProps) => program.page.evaluate((given) => testPage.showWebView(given), props);
/**
 * Empties the list in place and returns what it held, so a later wait for the same report cannot
 * be met by an old one. Waiting with reported leaves the list as it is.
 */
const takeReports = () => program.page.evaluate(() => testPage.reports.splice(0));
const reported = (report: string) => eventually(() => program.page.evaluate(() => testPage.reports)).toContain(report);
/** The middle of the nth row of the view; rows are 50 pixels high. */
const row = (index: number) => ({ x: 150, y: 75 + index * 50 });
/**
 * The mouse works in coordinates of the outer window. Row 0 has its middle at 75, so the view
 * begins 50 pixels down, and row 3 is clicked at 225.
 */
const clickRow = (index: number) => program.page.mouse.click(row(index).x, row(index).y);
/** Input reaches a page once it is painted. */
const painted = (colour: 'red' | 'green' | 'blue') =>
  eventually(() =>
    program.page.evaluate(() => {
      // Reads one pixel near the lower right corner and names the channels above 100. The CSS
      // colour green is 0, 128, 0 and gives "green", while white would give all three names.
      // Without a canvas the result is empty and the polling goes on.
      const canvas = document.querySelector('canvas');
      const pixel = canvas?.getContext('2d')?.getImageData(canvas.width - 40, canvas.height - 40, 1, 1).data ?? [];
      return ['red', 'green', 'blue'].filter((_, index) => pixel[index]! > 100).join();
    }),
  ).toBe(colour);

/**
 * Each control is a block of 300 by 50 pixels without a margin, so the nth control of a page is
 * the row that clickRow hits.
 */
const pageOf = (title: string, colour: string, body: string) =>
  `<!doctype html><title>${title}</title><style>body { margin: 0; background: ${colour} }
  a, input, select, button, iframe { display: block; box-sizing: border-box; width: 300px; height: 50px; border: 0 }</style>${body}`;

/** Serves the pages, and notes every request as its address and cookie. */
async function serveGateway(pages: Record<string, string>) {
  const seen: string[] = [];
  const handle: http.RequestListener = ({ url = '', headers }, response) => {
    seen.push(`${url} ${headers.cookie ?? ''}`.trim());
    if (url === '/go') return void response.writeHead(302, { location: '/done?status=ok' }).end();
    // The header forbids other origins to frame the page, so the view has to show it as a top
    // page. The bank frame within it shares the origin and still loads.
    response.writeHead(200, {
      'content-type': 'text/html',
      'x-frame-options': 'SAMEORIGIN',
      'set-cookie': 'order=1; Path=/',
    });
    // An address without a page, such as those the scripts fetch, gets an empty answer but has
    // been noted above.
    response.end(pages[url] ?? '');
  };
  return { origin: await serveHttp(handle), seen };
}

it('follows a payment page through its cookie, a link to the top frame and a redirect', async () => {
  const { origin, seen } = await serveGateway({
    '/pay': pageOf(
      'Pay',
      'red',
      `<iframe src="/bank"></iframe><a href="/forbidden">no</a><a href="https://example.com/help" target="_blank">help</a>
      <button onclick="advertise()"></button>
      <script>const advertise = () => { for (const n of [1, 2, 3]) open('https://example.com/' + n) }; advertise()</script>`,
    ),
    '/bank': pageOf('Bank', 'white', '<a href="/go" target="_top">pay</a>'),
    '/done?status=ok': pageOf('Done', 'green', ''),
  });
  // The rows of this page are 0 for the bank frame, 1 for the forbidden link, 2 for the help link
  // and 3 for the button that opens three windows. Its script also tries to open three while it
  // loads, without any click.
  await show({ source: { uri: `${origin}/pay` }, injectedScript: 'fetch("/injected/" + document.title)' });
  await reported('end Pay');
  await painted('red');
  expect(await takeReports()).toEqual(['start', `at ${origin}/pay`, 'load', 'end Pay']);

  if (systemBrowser.works) {
    // A tab of the system's browser takes a click, and a click opens no more than one.
    await clickRow(3);
    // A single address means that the three windows asked for during loading came to nothing, and
    // that of the three behind this click only the first got through.
    await eventually(systemBrowser.opened).toEqual(['https://example.com/1']);
    await clickRow(2);
    await eventually(systemBrowser.opened).toEqual(['https://example.com/1', 'https://example.com/help']);
  }
  // The refused link is asked about, but no new address follows and the view ends on the same
  // page. This wait works because the reports were emptied before the click.
  await clickRow(1);
  await reported('end Pay');
  expect(await takeReports()).toEqual(['start', `ask ${origin}/forbidden`, 'load', 'end Pay']);

  // The link sits in the frame but aims at the top, so the whole view moves. The question names
  // /go, and the address reported afterwards is the one it redirects to.
  await clickRow(0);
  await reported('end Done');
  await painted('green');
  expect(await takeReports()).toEqual([
    'start',
    `ask ${origin}/go`,
    `at ${origin}/done?status=ok <`,
    'load',
    'end Done',
  ]);
  // The first request has no cookie and the later ones send back the one it was given. The
  // injected script ran on the second page as well.
  await eventually(() => seen).toEqual(expect.arrayContaining(['/pay', '/go order=1', '/injected/Done order=1']));
  // The refusal came before any request went out.
  expect(seen.join()).not.toContain('forbidden');

  await program.page.evaluate(() => testPage.webView.current?.goBack());
  await reported('end Pay');
  await program.page.evaluate(() => testPage.webView.current?.injectScript('history.pushState(null, "", "#paid")'));
  await reported(`at ${origin}/pay#paid <`);
});

it('takes typing, a choice from a list, a question, touch and the wheel', async () => {
  const form = `<input onchange="say(value)"><button onclick="say(confirm('Pay now?'))"></button>
    <select onchange="say(value)"><option>none<option style="height: 220px; background: blue; width: 900px">bank</select>
    <div style="height: 3000px"></div>
    <script>const say = (text) => fetch('/said/' + text); onscrollend = () => say(scrollY > 1000 ? 'far' : 'near')</script>`;
  const { origin, seen } = await serveGateway({ '/': pageOf('Form', 'red', form) });
  const said = (text: string) => eventually(() => seen).toContain(`/said/${encodeURI(text)} order=1`);
  const { page } = program;
  // Playwright's own touch screen can only tap, so drags are sent as raw events through a protocol
  // session.
  const touchScreen = await page.context().newCDPSession(page);
  // The first point puts the finger down, further points move it, and the empty list at the end
  // lifts it. A single point is a tap.
  const touch = async (...points: { x: number; y: number }[]) => {
    for (const [index, point] of points.entries()) {
      await touchScreen.send('Input.dispatchTouchEvent', {
        type: index ? 'touchMove' : 'touchStart',
        touchPoints: [point],
      });
    }
    await touchScreen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  };
  await show({ source: { uri: origin } });
  await reported('end Form');
  await painted('red');

  // The Backspace takes the x away, the Chinese character arrives as text without a key press, and
  // Enter makes the field report its change.
  await clickRow(0);
  await page.keyboard.type('Ab 12x');
  await page.keyboard.press('Backspace');
  await page.keyboard.insertText('陈');
  await page.keyboard.press('Enter');
  await said('Ab 12陈');

  // The second option is blue and 900 pixels wide, so the open list reaches the corner that
  // painted reads. Its height of 220 pixels puts it under row 5, where the next click chooses it.
  await clickRow(2);
  await painted('blue');
  await clickRow(5);
  await said('bank');

  // The tap opens the question as a dialog of the outer page, and Cancel has to come back to the
  // script as false.
  await touch(row(1));
  await page.getByRole('alertdialog', { name: 'Pay now?' }).getByRole('button', { name: 'Cancel' }).click();
  await said('false');

  // The finger goes from 375 up to 275 and back to 325, so the page ends at most some 50 pixels
  // down, far from the 1000 that count as far.
  await touch(row(6), row(5), row(4), row(4), row(5));
  await said('near');
  await page.mouse.wheel(0, 2000);
  await said('far');
});

it('shows markup intact, follows a new source, and reports what cannot be loaded', async () => {
  // A hash or a percent sign would cut off or garble the markup if it went into a data address as
  // it is.
  await show({ source: { html: pageOf('#1 100%', 'blue', '') } });
  await reported('end #1 100%');
  await painted('blue');
  await show({ source: { uri: `http://127.0.0.1:${await closedPort()}/` } });
  await reported('error -102 ERR_CONNECTION_REFUSED');
  await show({ source: { uri: 'file:///etc/passwd' } });
  await reported('error -301 ERR_DISALLOWED_URL_SCHEME');
});
