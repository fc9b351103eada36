/**
 * A typed event emitter meant for subclassing: `emit` is protected, so outside code can listen but
 * not raise events. Listener lists are replaced on each change and never altered in place, so an
 * `emit` under way finishes with the list it began with.
 */
type Listener<Args extends unknown[]> = (...args: Args) => void;

/** Named events. Unlike Node's emitter it does not throw an "error" that nobody listens to. */
export class Emitter<Events extends Record<keyof Events, unknown[]>> {
  #listeners: { [Name in keyof Events]?: { listener: Listener<Events[Name]>; once: boolean }[] } = {};

  on<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): this {
    this.#listeners[name] = [...(this.#listeners[name] ?? []), { listener, once: false }];
    return this;
  }

  once<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): this {
    this.#listeners[name] = [...(this.#listeners[name] ?? []), { listener, once: true }];
    return this;
  }

  off<Name extends keyof Events>(name: Name, listener: Listener<Events[Name]>): this {
    this.#listeners[name] = this.#listeners[name]?.filter((entry) => entry.listener !== listener);
    return this;
  }

  removeAllListeners(name?: keyof Events): this {
    if (name === undefined) this.#listeners = {};
    else this.#listeners[name] = [];
    return this;
  }

  protected emit<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    const entries = this.#listeners[name] ?? [];
    // One-time entries leave the list before the first listener runs, so a listener that emits the
    // same event again does not call them twice.
    this.#listeners[name] = entries.filter(({ once }) => !once);
    for (const { listener } of entries) listener(...args);
  }
}
