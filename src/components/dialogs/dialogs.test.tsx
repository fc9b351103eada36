// @vitest-environment happy-dom
import '@/resources/texts';
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { createRef, StrictMode } from 'react';
import { afterEach, describe, expect, test, vi } from 'vitest';
import {
  ConfirmationModal,
  InfoModal,
  LoadingModal,
  type LoadingModalHandle,
  SyncProgressModal,
  type SyncProgressModalProps,
  useSmallConfirmationModal,
  useSmallLoadingModal,
} from '.';

// Unmounts what the test rendered. `getByRole('dialog')` throws when it finds two dialogs, so one
// left over would fail the next test.
afterEach(cleanup);

const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));
/**
 * `init` is spread last, so a case can turn the plain key into a held one or one typed in an input
 * method.
 */
const pressEscape = (init?: KeyboardEventInit) => fireEvent.keyDown(document.body, { key: 'Escape', ...init });
const dialogText = () => screen.getByRole('dialog').textContent;
/**
 * Waits, because a closed dialog may stay in the document for a moment. `queryByRole` gives null
 * where `getByRole` would throw.
 */
const dialogGone = () => waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());

/**
 * Takes the dialog's parent element for the backdrop, and sends the whole run of a mouse press, so
 * the result doesn't depend on which of these events the modal listens to.
 */
function tapBackdrop() {
  const backdrop = screen.getByRole('dialog').parentElement!;
  fireEvent.pointerDown(backdrop, { pointerType: 'mouse' });
  fireEvent.mouseDown(backdrop);
  fireEvent.mouseUp(backdrop);
  fireEvent.click(backdrop);
}

/** Callbacks that write down the order in which they ran. */
function createJournal() {
  const calls: string[] = [];
  // Arguments go into the entry too: a click event passed on to the callback would give "accept
  // [object Object]" instead of "accept", and fail the comparison.
  const note =
    (name: string) =>
    (...args: unknown[]) =>
      void calls.push([name, ...args].join(' '));
  return { calls, note };
}

// The expected lists also fix the order: accepting comes before closing. The last three rows must
// leave the dialog unanswered.
test.each([
  ['Confirm', () => press('Confirm'), ['accept', 'close']],
  ['Cancel', () => press('Cancel'), ['close']],
  ['Escape', () => pressEscape(), ['close']],
  ['the back button of a mouse', () => fireEvent.mouseUp(document.body, { button: 3 }), ['close']],
  ['the backdrop', tapBackdrop, ['close']],
  ['a held Escape', () => pressEscape({ repeat: true }), []],
  ['Escape in an input method', () => pressEscape({ isComposing: true }), []],
  ['the card', () => fireEvent.click(screen.getByText('Sure?')), []],
])('a confirmation answers %s', (_name, answer, expected) => {
  const { calls, note } = createJournal();
  // `StrictMode` runs effects twice on mounting, so a key listener that isn't removed would show
  // up as a second "close".
  render(<ConfirmationModal isOpen title="Sure?" description="" onConfirm={note('accept')} onClose={note('close')} />, {
    wrapper: StrictMode,
  });
  answer();
  expect(calls).toEqual(expected);
});

test('the small confirmation stays until its owner hides it, and survives renders of its owner', async () => {
  const { calls, note } = createJournal();
  // `note(text)` makes the title part of the callback, so the journal tells which render's
  // `onConfirm` ran.
  function Owner({ text }: { text: string }) {
    const { SmallConfirmationModal, showSmallConfirmationModal, hideSmallConfirmationModal } =
      useSmallConfirmationModal();
    return (
      <>
        <input type="button" value="Ask" onClick={showSmallConfirmationModal} />
        <SmallConfirmationModal title={text} onConfirm={note(text)} onClose={hideSmallConfirmationModal} />
      </>
    );
  }
  const { rerender } = render(<Owner text="Void?" />);
  press('Ask');
  // Kept to compare by identity below: a dialog mounted anew would be another element with the
  // same role.
  const card = screen.getByRole('dialog');
  rerender(<Owner text="Void two?" />);
  press('Confirm');
  // The new title shows that the latest props are used. The dialog is still there afterwards
  // because this owner hides it in `onClose` only.
  expect(calls).toEqual(['Void two?']);
  expect(screen.getByRole('dialog', { name: 'Void two?' })).toBe(card);
  press('Cancel');
  await dialogGone();
});

// Title and body are joined without a space in `textContent`. A function is called for its result,
// while a number isn't shown at all, which leaves just "Title".
test.each([
  ['text', 'Titletext'],
  [<b key="element">element</b>, 'Titleelement'],
  [() => <b>result</b>, 'Titleresult'],
  [7, 'Title'],
])('an information dialog with body %#', (body, text) => {
  render(<InfoModal isOpen onClose={() => {}} title="Title" description={body} />);
  expect(dialogText()).toBe(text);
});

test('a loading card yields to Escape but not to a tap', async () => {
  function Owner() {
    const { SmallLoadingModal, showSmallLoadingModal } = useSmallLoadingModal();
    return (
      <>
        <input type="button" value="Load" onClick={showSmallLoadingModal} />
        <SmallLoadingModal />
      </>
    );
  }
  render(<Owner />);
  press('Load');
  tapBackdrop();
  // Presence alone would prove little, since a dialog on its way out can still be found;
  // `data-open` tells that it hasn't begun to close.
  expect(screen.getByRole('dialog').hasAttribute('data-open')).toBe(true);
  pressEscape();
  await dialogGone();
});

test('a loading modal obeys its handle and Escape only while `isOpen` is absent', async () => {
  const handle = createRef<LoadingModalHandle>();
  const { rerender } = render(<LoadingModal ref={handle} isOpen={false} />);
  // With `isOpen={false}` the owner decides, so this call must neither open the modal now nor be
  // remembered: after the next render, without `isOpen`, there is still no dialog.
  act(() => handle.current!.show());
  rerender(<LoadingModal ref={handle} />);
  expect(screen.queryByRole('dialog')).toBeNull();

  act(() => handle.current!.show());
  expect(dialogText()).toBe('Loading...');
  pressEscape();
  await dialogGone();

  // Escape only resets the modal's own state, and a given `isOpen` outranks that.
  rerender(<LoadingModal ref={handle} isOpen />);
  pressEscape();
  expect(screen.getByRole('dialog').hasAttribute('data-open')).toBe(true);
});

describe('SyncProgressModal', () => {
  // Shows a finished sync without error unless `props`, spread last, says otherwise. The returned
  // array is the live journal, so it also receives calls made after `show` returns.
  function show(props: Partial<SyncProgressModalProps>) {
    const { calls, note } = createJournal();
    render(
      <SyncProgressModal
        isOpen
        onClose={note('close')}
        percentLoading={100}
        hasError={false}
        loadingMsg="Working"
        completeMsg="Done"
        failedMsg="Failed"
        errorMsg="No paper"
        headerTitle="Header"
        completeFooter={<p>Footer</p>}
        hasExtraButton
        extraButtonAction={note('extra')}
        afterClose={note('closed')}
        {...props}
      />,
    );
    return calls;
  }

  // While the work runs there is just a message with its percentage, and no button. An error
  // brings the buttons at any percentage and takes the place of the footer; the header depends on
  // 100 alone.
  test.each([
    [42, false, ['Working', '42 %']],
    [100, false, ['Header', 'Done', 'Footer', 'Extra', 'Back']],
    [42, true, ['Failed', 'No paper', 'Extra', 'Back']],
    [100, true, ['Header', 'Failed', 'No paper', 'Extra', 'Back']],
  ])('at %i with error %s', (percentLoading, hasError, lines) => {
    show({ percentLoading, hasError });
    // The elements come in document order, so the comparison checks the order of the lines as well
    // as their text.
    const shown = screen.getByRole('dialog').querySelectorAll('h2, p, button');
    expect([...shown].map((line) => line.textContent)).toEqual(lines);
  });

  test('cannot be dismissed while the work runs', () => {
    // 99 is the last whole percentage that still counts as running.
    const calls = show({ percentLoading: 99 });
    pressEscape();
    expect(calls).toEqual([]);
  });

  test('runs the extra action at once, and `afterClose` only after closing', async () => {
    const calls = show({});
    press('Extra');
    press('Back');
    // "Extra" accounts for the first two entries, closing before its action, and "Back" for the
    // third. All are there without waiting, whereas "closed" follows later as the fourth.
    expect(calls).toEqual(['close', 'extra', 'close']);
    await vi.waitFor(() => expect(calls.slice(3)).toEqual(['closed']));
  });
});
