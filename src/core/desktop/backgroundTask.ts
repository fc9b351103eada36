let running = false;

/** A desktop program is never suspended, so there is no task to keep it awake: only the flag is kept. */
export const BackgroundTask = {
  async start(_task?: unknown, _options?: unknown) {
    running = true;
  },
  async stop() {
    running = false;
  },
  isRunning: () => running,
  async updateNotification(_options?: unknown) {},
  on(_event: string, _listener: () => void) {},
  removeAllListeners() {},
};
