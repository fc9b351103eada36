import { type ReactNode, useState, useSyncExternalStore } from 'react';
import { createListeners } from '@/core/listeners';

interface Visibility {
  isOpen: boolean;
  hide(): void;
}

function createOwnedModal<Props>(render: (props: Props, visibility: Visibility) => ReactNode) {
  let isOpen = false;
  const listeners = createListeners();
  const setter = (value: boolean) => () => {
    isOpen = value;
    listeners.tell();
  };
  const hide = setter(false);

  function OwnedModal(props: Props) {
    return render(props, { isOpen: useSyncExternalStore(listeners.add, () => isOpen), hide });
  }
  return { OwnedModal, show: setter(true), hide };
}

/**
 * A dialog that keeps its own visibility. The component and both functions keep their identity, so the dialog is not
 * mounted anew when its owner renders, and showing it does not render the owner. `render` is read once.
 */
export function useOwnedModal<Props extends object>(render: (props: Props, visibility: Visibility) => ReactNode) {
  return useState(() => createOwnedModal(render))[0];
}
