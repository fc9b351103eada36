import { useMemo } from 'react';
import { type Terminal, useTerminal } from './terminal';

type Operation = (terminal: Terminal, ...args: never[]) => unknown;

type Bound<Operations> = {
  [Name in keyof Operations]: Operations[Name] extends (terminal: Terminal, ...args: infer Args) => infer Result
    ? (...args: Args) => Result
    : never;
};

function bind(operation: Operation, terminal: Terminal, logTitle = 'Error:') {
  return (...args: never[]) => {
    try {
      return operation(terminal, ...args);
    } catch (error) {
      console.error(logTitle, error);
      throw error;
    }
  };
}

/**
 * The operations with this terminal as their first argument. What they throw is logged on its way to the screen. Both
 * arguments must be the same objects on every render.
 */
export function useOperations<Operations extends Record<string, Operation>>(
  operations: Operations,
  logTitles?: Partial<Record<keyof Operations, string>>,
): Bound<Operations> {
  const terminal = useTerminal();
  return useMemo(() => {
    const bound = Object.entries(operations).map(([name, run]) => [name, bind(run, terminal, logTitles?.[name])]);
    return Object.fromEntries(bound);
  }, [operations, logTitles, terminal]);
}
