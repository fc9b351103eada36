/** For a long-lived service that screens follow: they subscribe, and read it anew whenever the count has risen. */
export class ChangeCounter {
  readonly #listeners = new Set<() => void>();
  #version = 0;

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => void this.#listeners.delete(listener);
  };

  readonly getVersion = (): number => this.#version;

  readonly notify = (): void => {
    this.#version++;
    for (const listener of [...this.#listeners]) listener();
  };
}
