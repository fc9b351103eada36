import { createListeners } from '@/core/listeners';
import type { Notice } from '@/core/notices';

export interface Banner extends Notice {
  id: number;
  /** How often the notice came again while it was waiting or showing. */
  repeats: number;
}

const sameNotice = (a: Notice, b: Notice) =>
  a.title === b.title && a.description === b.description && a.alertType === b.alertType;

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
      update(banners.map((banner) => (banner === twin ? { ...twin, ...notice, repeats: twin.repeats + 1 } : banner)));
    },
    dismiss: (id: number) => update(banners.filter((banner) => banner.id !== id)),
    subscribe: listeners.add,
  };
}
