import { createRoot } from 'react-dom/client';
import { TerminalProvider } from '@/core/TerminalProvider';
import type { Terminal } from '@/core/terminal';
import { CustomerDisplayScreen } from '@/screens/customerDisplay/CustomerDisplayScreen';

/** What a host can show beside the application, on the same terminal. The desktop opens no window for any. */
const SECOND_ROOTS = { ExternalDisplayApp: CustomerDisplayScreen };

/** In a tree of its own, whose failure cannot take the application down. Returns the stop. */
export function startRoot(name: keyof typeof SECOND_ROOTS, container: HTMLElement, terminal: Terminal): () => void {
  const Screen = SECOND_ROOTS[name];
  const root = createRoot(container);
  root.render(
    <TerminalProvider terminal={terminal}>
      <Screen />
    </TerminalProvider>,
  );
  // The host may be a component, and no root can be taken down while React is at work on another.
  return () => queueMicrotask(() => root.unmount());
}
