/*
 * One shell program serves all these tests, which check what its page may do and what anyone else
 * on the machine is denied. `beforeAll` fills in the program, its address and its cookie, so these
 * can be read inside tests and hooks but not while the tests are being declared. Some tests send
 * HTTP requests of their own through `request`; others run code in the page through `testPage` and
 * compare it with local servers that note what reached them. As the page is shared, a test has to
 * leave it usable for the next.
 */
import fs from 'node:fs';
import http from 'node:http';
import path from 'node:path';
import { buffer } from 'node:stream/consumers';
import { closedPort, serveHttp, serveTcp } from '@tests/support/localServers';
import type { Program } from '@tests/support/program';
import { encode } from 'fast-png';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { WebSocket as ProgramSocket } from 'ws';
import { fakeSystemBrowser } from './fakeSystemBrowser';
import { processesNaming } from './processes';
import { eventually, startDesktopPage } from './startDesktopPage';

/**
 * Created before the program starts, because its folder has to be on the PATH that the program is
 * given.
 */
const systemBrowser = fakeSystemBrowser();
let program: Program;
let pageUrl: URL;
let cookie: string;

beforeAll(async () => {
  // `</script>` would end an inline script early, and `$&` would be expanded in a replacement
  // string. A later test expects the value to reach the page unchanged.
  program = await startDesktopPage({ env: { ...systemBrowser.env, REALTIME_SECRET: '</script>$&' } });
  pageUrl = new URL(program.page.url());
  const [secret] = await program.page.context().cookies();
  cookie = `${secret!.name}=${secret!.value}`;
});
afterAll(async () => {
  await program.dispose();
  systemBrowser.remove();
});

/**
 * The default is evaluated at each call, when the cookie is known. Headers passed in replace it
 * entirely, so a caller who wants the cookie must include it.
 */
function request(target: string, headers: http.OutgoingHttpHeaders = { cookie }): Promise<http.IncomingMessage> {
  return new Promise((resolve) =>
    http.get({ host: pageUrl.hostname, port: pageUrl.port, path: target, headers }, resolve),
  );
}
/**
 * `resume()` discards the body, which would otherwise stay unread and hold the connection.
 */
const statusOf = async (...args: Parameters<typeof request>) => (await request(...args)).resume().statusCode;
const localFile = (file: string) => `/app/local-file?path=${encodeURIComponent(file)}`;

function writeFile(name: string, content: string | Uint8Array): string {
  fs.writeFileSync(path.join(program.folder, name), content);
  return path.join(program.folder, name);
}

describe('strangers', () => {
  // The headers are functions because this table is built before `beforeAll` has set the address
  // and the cookie.
  const strangers: [string, () => http.OutgoingHttpHeaders][] = [
    ['no secret', () => ({ origin: pageUrl.origin })],
    ['a wrong secret', () => ({ origin: pageUrl.origin, cookie: `${cookie.slice(0, -1)}!` })],
    ['a foreign origin', () => ({ origin: 'http://127.0.0.1:1', cookie })],
    ['another host', () => ({ origin: pageUrl.origin, cookie, host: `rebound.example:${pageUrl.port}` })],
    ["a foreign page's picture", () => ({ cookie, 'sec-fetch-site': 'same-site' })],
  ];

  it.each(strangers)('get nothing with %s', async (_, headersOf) => {
    // Each target is first fetched with the cookie alone and must give 200, so the 403 that
    // follows is due to the stranger's headers and not to a bad address.
    const targets = ['/app/', localFile(writeFile('a.png', 'x'))];
    for (const target of targets)
      expect([await statusOf(target), await statusOf(target, headersOf())]).toEqual([200, 403]);
    const link = new ProgramSocket(`ws://${pageUrl.host}/app/link`, { headers: headersOf() });
    // A refused handshake arrives as an error whose text contains the status, while a link that
    // opened would give "open" and fail the check.
    const outcome = await new Promise((resolve) => link.on('error', resolve).on('open', () => resolve('open')));
    expect(String(outcome)).toContain('403');
  });

  it('find the secret in no command line, no log, no script and no request to another port', async () => {
    const secret = cookie.split('=')[1]!;
    expect(processesNaming(secret)).toEqual([]);
    expect(program.readLog()).not.toContain(secret);
    expect(await program.page.evaluate(() => document.cookie + document.documentElement.outerHTML)).not.toContain(
      secret,
    );

    let handshake = '';
    // Cookies are bound to a host and not to a port, so another local server could be sent the
    // secret. Plain TCP is used here to record the handshake exactly as it was sent.
    const port = await serveTcp((socket) => socket.on('data', (bytes) => (handshake += bytes)));
    await program.page.evaluate((address) => void new WebSocket(address), `ws://127.0.0.1:${port}/socket.io/`);
    await eventually(() => handshake).toContain('Upgrade: websocket');
    expect(handshake).not.toContain(secret);
  });

  it.each(['img', 'iframe', 'object'])('are not sent the secret when an %s names their port', async (tag) => {
    const cookies: unknown[] = [];
    // `push` returns the new length, which serves as a throwaway body. A request without a cookie
    // leaves `undefined`, filtered out below, so the test passes whether the request is blocked or
    // merely sent without the secret.
    const other = await serveHttp((incoming, response) => response.end(String(cookies.push(incoming.headers.cookie))));
    await program.page.evaluate(
      ([name, src]) =>
        new Promise<void>((resolve) => {
          const element = document.createElement(name);
          // Loading, failing and being blocked by the page's policy all end the wait; whichever
          // comes second changes nothing, since a promise settles once.
          const done = () => resolve(element.remove());
          document.addEventListener('securitypolicyviolation', done, { once: true });
          // `img` and `iframe` read `src` while `object` reads `data`, so both are set for all
          // three.
          document.body.append(Object.assign(element, { src, data: src, onload: done, onerror: done }));
        }),
      [tag, new URL('/app/', other).href] as const,
    );
    expect(cookies.filter(Boolean)).toEqual([]);
  });
});

describe('local files', () => {
  it('shows a picture whose name holds "#", "?" and "%"', async () => {
    // Windows does not allow "?" in file names, so it is left out there.
    const name = process.platform === 'win32' ? 'a #1 100%.png' : 'a #1? 100%.png';
    // Twelve bytes are 3 × 1 pixels with four channels each.
    const file = writeFile(name, encode({ width: 3, height: 1, data: new Uint8Array(12) }));
    const width = await program.page.evaluate(async (stored) => {
      const picture = new Image();
      // Left unescaped, "#" or "?" would cut the path short in the address, and `decode()` would
      // reject.
      picture.src = testPage.desktop.toPageUrl(testPage.desktop.toFileUrl(stored));
      await picture.decode();
      return picture.naturalWidth;
    }, file);
    expect(width).toBe(3);
  });

  // The file has bytes 0 to 9. Both ends of a range are included, so 2-4 gives "234"; 8-99 is cut
  // off at the end; -2 means the last two; and 10- starts beyond the last byte, hence 416.
  it.each([
    ['bytes=2-4', 206, '234'],
    ['bytes=7-', 206, '789'],
    ['bytes=8-99', 206, '89'],
    ['bytes=-2', 206, '89'],
    ['bytes=10-', 416, ''],
  ])('answers the range %s', async (range, status, body) => {
    const response = await request(localFile(writeFile('clip.mp4', '0123456789')), { cookie, range });
    expect([response.statusCode, String(await buffer(response))]).toEqual([status, body]);
    expect(response.headers['x-content-type-options']).toBe('nosniff');
  });

  it('serves no markup and nothing outside the build', async () => {
    for (const name of ['a.html', 'a.svg', 'a.txt'])
      expect(await statusOf(localFile(writeFile(name, '<a>')))).toBe(403);
    // The slashes are escaped, so the climb out of the folder shows only after decoding. The
    // cookie is sent along, which means the 404 concerns the path itself.
    expect(await statusOf(`/app/${'..%2f'.repeat(3)}package.json`)).toBe(404);
  });

  it('learns the path of a chosen file', async () => {
    const file = writeFile('chosen.png', 'x');
    await program.page.evaluate(() =>
      document.body.append(Object.assign(document.createElement('input'), { type: 'file' })),
    );
    const input = program.page.locator('input');
    // The driver's own way hands the page a copy of the bytes, which has no path.
    const session = await program.page.context().newCDPSession(program.page);
    // Returns a handle to the element instead of its value; the next command needs that `objectId`
    // to know which input to fill.
    const { result } = await session.send('Runtime.evaluate', { expression: 'document.querySelector("input")' });
    await session.send('DOM.setFileInputFiles', { files: [file], objectId: result.objectId });
    expect(
      await input.evaluate((field: HTMLInputElement) =>
        testPage.desktop.desktopBridge.pathOfChosenFile(field.files![0]!),
      ),
    ).toBe(file);
  });
});

describe('the link', () => {
  it('gives the page its settings unchanged, and large blocking calls their bytes', async () => {
    const seen = await program.page.evaluate(() => {
      const { BUILD_CONFIG, databaseFiles, secretBox } = testPage.desktop;
      // 8 MiB, in a pattern that repeats every 251 bytes and so does not line up with blocks of
      // 256 or 4096: byte 256 is 5, not 0. A shifted or swapped block would therefore show.
      const bytes = new Uint8Array(8 << 20).map((_, index) => index % 251);
      const handle = databaseFiles.open('large.db', true)!;
      databaseFiles.write(handle, [{ offset: 0, bytes }], bytes.length);
      const read = databaseFiles.read(handle, [0], bytes.length);
      // Compared inside the page, so that only a boolean has to travel back.
      const isSame = read.length === bytes.length && read.every((byte, index) => byte === bytes[index]);
      return [BUILD_CONFIG.REALTIME_SECRET, isSame, secretBox.open(secretBox.seal('käse'))];
    });
    expect(seen).toEqual(['</script>$&', true, 'käse']);
  });

  it('fetches from an origin that allows no cross-origin requests', async () => {
    // Echoes the body and sends no cross-origin headers, so an ordinary `fetch` from the page
    // could not read the answer. The 404 must come back as a response, not as a failure.
    const url = await serveHttp((incoming, response) => incoming.pipe(response.writeHead(404)));
    const answer = await program.page.evaluate(async (address) => {
      // Each "é" takes two bytes in UTF-8, so 2,000,000 bytes go out, and a length of 1,000,000
      // comes back only if the text is decoded correctly.
      const response = await testPage.desktop.shellFetch(address, { method: 'POST', body: 'é'.repeat(1e6) });
      return [response.status, (await response.text()).length];
    }, url);
    expect(answer).toEqual([404, 1e6]);
  });

  it('brings every byte to a printer, and tells of one that refuses or stays silent', async () => {
    let printed: Promise<Buffer> | undefined;
    const ports = [
      await serveTcp((socket) => (printed = buffer(socket))),
      await closedPort(),
      await serveTcp(() => {}),
    ];
    const outcomes = await program.page.evaluate(([printer, refusing, silent]) => {
      const { connect } = testPage.desktop.TcpSocketModule;
      // Every value from 0 to 255 once. Sent as "binary", each character stays one byte; as UTF-8,
      // those from 128 up would become two.
      const allBytes = String.fromCharCode(...Array(256).keys());
      return Promise.all([
        new Promise((resolve) => {
          // The port is given as text here and as a number in the other two calls, so both forms
          // are covered.
          const socket = connect({ host: '127.0.0.1', port: `${printer}` }, () =>
            socket.write(allBytes, 'binary', (error) => socket.destroy().on('close', () => resolve(error ?? 'sent'))),
          );
        }),
        new Promise((resolve) =>
          connect({ host: '127.0.0.1', port: refusing! }).on('error', ({ code }) => resolve(code)),
        ),
        new Promise((resolve) =>
          connect({ host: '127.0.0.1', port: silent!, timeout: 50 }).on('timeout', () => resolve('silent')),
        ),
      ]);
    }, ports);
    expect(outcomes).toEqual(['sent', 'ECONNREFUSED', 'silent']);
    // `buffer` resolves when the stream ends, so this also shows that the connection was closed
    // after the last byte.
    await eventually(() => printed).toEqual(Buffer.from([...Array(256).keys()]));
  });
});

describe('the window', () => {
  it('logs what the page raises, also once the console is silenced', async () => {
    await program.page.evaluate(() => {
      console.warn('low on', 'paper', { printer: 2 });
      const read = console.error;
      // The line expected in the log reads "not for ever" without "wrapped", so it must hold what
      // the caller passed and not what this wrapper hands on.
      console.error = (...args) => read('wrapped', ...args);
      console.error('not for ever');
      // From here the console itself prints nothing, yet the next error still has to reach the
      // log.
      console.error = () => {};
      console.error(new Error('silenced'), { bill: 7 }, undefined);
      // Thrown inside a timer, the error is an uncaught one of the page; thrown directly, it would
      // just reject `evaluate`.
      setTimeout(() => {
        void Promise.reject('no stack');
        throw new Error('thrown');
      });
    });
    const lines = [
      /\[warning\] low on paper \{printer: 2\} \(.*:\d+\)\n/,
      /\[error\] not for ever\n/,
      /\[error\] Error: silenced\n( +at .*\n)* +at .* \{"bill":7\} \n/,
      /\[error\] uncaught: Error: thrown\n +at /,
      /\[error\] unhandled rejection: no stack\n/,
    ];
    // The lines reach the log after a delay, so each pattern is polled for.
    for (const line of lines) await eventually(program.readLog).toMatch(line);
    expect(program.readLog().match(/silenced/g)).toHaveLength(1);
  });

  it.runIf(systemBrowser.works)('gives web addresses to the system browser and opens no window', async () => {
    await program.page.evaluate(() => {
      window.open('mailto:a@example.com');
      window.open('HTTPS://example.com/first');
      document.body.insertAdjacentHTML('afterbegin', '<a href="https://example.com/second" target="_blank">link</a>');
    });
    await program.page.getByText('link').click();
    // The mail address must not appear, and the capital "HTTPS" comes out in lower case. `opened`
    // sorts its list, so the order of opening does not matter.
    await eventually(systemBrowser.opened).toEqual(['https://example.com/first', 'https://example.com/second']);
    expect(program.page.context().pages()).toHaveLength(1);
  });

  it("has no earlier page for the mouse's back button", async () => {
    await eventually(() => program.page.evaluate(() => history.length)).toBe(1);
  });

  it('keeps its title and its page', async () => {
    const asked: unknown[] = [];
    const elsewhere = await serveHttp((incoming, response) => response.end(String(asked.push(incoming.url))));
    // The second address belongs to the page's own origin and can be fetched with the cookie, but
    // it must not take the place of the page either.
    for (const address of [elsewhere, pageUrl.origin + localFile(writeFile('b.png', 'x'))]) {
      // The wait begins before the navigation, as the event could otherwise pass unnoticed.
      const refused = program.page.waitForEvent('requestfailed');
      await program.page.evaluate((target) => {
        document.title = 'Checkout';
        location.href = target;
      }, address);
      await refused;
    }
    const shown = await program.page.evaluate(() => [location.href, document.querySelector('title')?.text]);
    // An empty `asked` shows that the navigation was stopped before any request reached the other
    // server, and the title set by the page has not lasted.
    expect([...shown, asked]).toEqual([pageUrl.href, 'Kelvora', []]);
  });
});
