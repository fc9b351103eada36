import { useMemo } from 'react';
import { type Terminal, useTerminal } from '@/core/terminal';

type Operation = (terminal: Terminal, ...args: never[]) => unknown;

type Bound<Operations> = {
  [Name in keyof Operations]: Operations[Name] extends (terminal: Terminal, ...args: infer Args) => infer Result
    ? (...args: Args) => Result
    : never;
};

/** The operations with this terminal as their first argument. `operations` must be the same object on every render. */
export function useOperations<Operations extends Record<string, Operation>>(operations: Operations): Bound<Operations> {
  const terminal = useTerminal();
  return useMemo(() => {
    const bound = Object.entries(operations).map(([name, operation]) => [name, operation.bind(null, terminal)]);
    return Object.fromEntries(bound);
  }, [operations, terminal]);
}
