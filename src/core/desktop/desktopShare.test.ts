/*
 * Shares files and a web address through an in-process shell that records what its desktop is
 * asked, then checks both the answers and the record.
 */
import { connectInProcessShell } from '@app/inProcessShell';
import { expect, onTestFinished, test } from 'vitest';
import { desktopShare } from './desktopShare';

test('a file is offered in the save dialog, and a web address opens in the browser', async () => {
  const asked: unknown[] = [];
  const { dispose } = connectInProcessShell({
    desktop: {
      async chooseSavePath(name, filters) {
        asked.push([name, filters.map((filter) => filter.name)]);
        // Null acts as a dismissed dialog: the first share reports it, and the second, without
        // `failOnCancel: false`, rejects.
        return null;
      },
      openInBrowser: async (address) => void asked.push(address),
    },
  });
  onTestFinished(dispose);

  const url = 'file:///invoices/100%25.pdf';
  const dismissed = await desktopShare.open({
    url,
    filename: 'Invoice-42',
    type: 'application/pdf',
    failOnCancel: false,
  });
  expect(dismissed).toEqual({ success: false, dismissedAction: true });
  await expect(desktopShare.open({ urls: [url] })).rejects.toThrow('User did not share');
  await desktopShare.open({ url: 'https://kelvora.example/' });
  // 'Invoice-42' has no extension and gains '.pdf'. The second share names no file, so
  // '100%25.pdf' is decoded from its address, and without a type it has no filters.
  expect(asked).toEqual([['Invoice-42.pdf', ['PDF']], ['100%.pdf', []], 'https://kelvora.example/']);
});
