import { createListeners } from '@/core/listeners';

/** For a long-lived service that screens follow: they subscribe, and read it anew whenever the count has risen. */
export class ChangeCounter {
  readonly #listeners = createListeners();
  #version = 0;

  readonly subscribe = this.#listeners.add;

  readonly getVersion = (): number => this.#version;

  readonly notify = (): void => {
    this.#version++;
    this.#listeners.tell();
  };
}
