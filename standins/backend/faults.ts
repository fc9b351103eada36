import type { Call, Json, JsonObject } from '../http';

interface Reach {
  /** A whole path such as "/rest/v1/items", or with a closing slash every path below it. */
  path: string;
  method?: 'GET' | 'POST' | 'PATCH' | 'DELETE';
  /** This many requests pass unharmed first. */
  after?: number;
  /** How many requests it strikes. Without it, all of them until the faults are cleared. */
  times?: number;
}

type Effect =
  /** Answers with this status instead of serving. */
  | { kind: 'status'; status: number; retryAfter?: string; body?: Json }
  /** One status a request, where 200 means "serve it"; over when the list is. */
  | { kind: 'statuses'; statuses: number[] }
  /** Serves, then waits before the headers. */
  | { kind: 'delay'; ms: number }
  /** Serves, then keeps the answer until it is released: a late answer without a clock. */
  | { kind: 'hold' }
  /** Sends the headers and half of the body, then nothing more. */
  | { kind: 'stall' }
  /** Sends the body in pieces with a pause before each. */
  | { kind: 'slowBody'; pieces: number; pauseMs: number }
  /** Serves, then cuts the connection in place of the answer. */
  | { kind: 'loseAnswer' }
  /** Cuts the connection without serving. */
  | { kind: 'drop' }
  /** In reads, rows that match `where` come with these values, whatever their columns could hold. */
  | { kind: 'badRow'; where: JsonObject; values: JsonObject }
  /** A write that touches a row matching `where` is refused as a whole. */
  | { kind: 'refuseRow'; where: JsonObject };

export type Fault = Reach & Effect;

export function isWithin(path: string, pattern: string): boolean {
  return pattern.endsWith('/') ? path.startsWith(pattern) : path === pattern;
}

/** The switches for what goes wrong on the way. */
export class Faults {
  private armed: { fault: Fault; seen: number }[] = [];

  add(fault: Fault): void {
    this.armed.push({ fault, seen: 0 });
  }

  clear(): void {
    this.armed = [];
  }

  /** Counts the request against every switch, and returns those that strike it. */
  strike(call: Call): Fault[] {
    return this.armed.flatMap((entry): Fault[] => {
      const { fault } = entry;
      if (!isWithin(call.path, fault.path) || (fault.method ?? call.method) !== call.method) return [];
      const turn = entry.seen++ - (fault.after ?? 0);
      if (turn < 0 || turn >= (fault.times ?? Number.POSITIVE_INFINITY)) return [];
      if (fault.kind !== 'statuses') return [fault];
      const status = fault.statuses[turn] ?? 200;
      return status === 200 ? [] : [{ kind: 'status', path: fault.path, status }];
    });
  }
}
