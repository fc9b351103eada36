// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { PdfView } from './PdfView';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

/**
 * Stands in for the viewer, whose reports reach the page as message events on the window.
 */
const viewerSays = (type: string) => fireEvent(window, new MessageEvent('message', { data: { type } }));

// The 5000 ms match the component's own limit, after which it takes a silent viewer as started.
test.each([
  ['has the pages', () => viewerSays('documentLoaded')],
  ['has stayed silent for long', () => act(() => vi.advanceTimersByTime(5000))],
])('the wait shows until the viewer %s', (_, endWait) => {
  // Comes before the render, because the component sets its timer on mounting.
  vi.useFakeTimers();
  render(<PdfView source="file:///invoice.pdf" placeholder="Loading" onLoadComplete={() => {}} onError={() => {}} />);
  // A message of another type must not end the wait.
  viewerSays('viewport');
  expect(screen.queryByText('Loading')).not.toBeNull();
  endWait();
  expect(screen.queryByText('Loading')).toBeNull();
});
