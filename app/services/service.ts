import type { CallsOf } from '@/core/desktop/shellInterface';

/** Calls that hold something for one page, and the way to let go of it when that page is gone. */
export interface PageService<Prefix extends string> {
  calls: CallsOf<Prefix>;
  dispose(): void | Promise<void>;
}
