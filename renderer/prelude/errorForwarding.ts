import { describeForLog, stackOf } from '@/core/desktop/log';

/** Every error of the page ends in the log, also after a production build has silenced the console. */
export function forwardErrors(log: (level: string, message: string) => void): void {
  window.addEventListener('error', ({ error, message }) => log('error', `uncaught: ${stackOf(error) ?? message}`));
  window.addEventListener('unhandledrejection', ({ reason }) =>
    log('error', `unhandled rejection: ${stackOf(reason) ?? String(reason)}`),
  );

  const original = console.error;
  let output = original;
  let isPrinting = false;
  const logAndPrint = (...args: unknown[]) => {
    // A library that wraps what it read here calls back, and would go round for ever.
    if (isPrinting) return original.apply(console, args);
    log('error', args.map((arg) => (arg === undefined ? '' : describeForLog(arg))).join(' '));
    isPrinting = true;
    try {
      output.apply(console, args);
    } finally {
      isPrinting = false;
    }
  };
  Object.defineProperty(console, 'error', {
    configurable: true,
    enumerable: true,
    get: () => logAndPrint,
    set(next: typeof original) {
      output = next;
    },
  });
}
