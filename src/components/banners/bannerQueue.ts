import { createListeners } from '@/core/listeners';
import type { Notice } from '@/core/notices';

export interface Banner extends Notice {
  id: number;
  /** How often the notice came again while it was waiting or showing. */
  repeats: number;
}

const sameNotice = (a: Notice, b: Notice) =>
  a.key === b.key &&
  (a.key !== undefined || (a.title === b.title && a.description === b.description && a.alertType === b.alertType));

/** The notices that have not been dismissed yet, oldest first. One that comes again renews its banner. */
export function createBannerQueue() {
  let banners: readonly Banner[] = [];
  let lastId = 0;
  const listeners = createListeners();

  function update(next: readonly Banner[]) {
    banners = next;
    listeners.tell();
  }

  return {
    banners: () => banners,
    add(notice: Notice) {
      const twin = banners.find((banner) => sameNotice(banner, notice));
      if (!twin) return update([...banners, { ...notice, id: ++lastId, repeats: 0 }]);
      const { id, repeats } = twin;
      update(banners.map((banner) => (banner === twin ? { ...notice, id, repeats: repeats + 1 } : banner)));
    },
    dismiss: (id: number) => update(banners.filter((banner) => banner.id !== id)),
    withdraw: (key: string) => update(banners.filter((banner) => banner.key !== key)),
    subscribe: listeners.add,
  };
}
