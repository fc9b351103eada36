import { Dialog } from '@base-ui/react/dialog';
import { type ReactNode, type RefObject, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../buttons';
import { classNames } from '../classNames';
import { swallowSecondTap } from '../gestures';
import { layerElement } from '../overlay';
import { enterDialogStack } from './dialogStack';
import styles from './Modal.module.css';
import { useIsScreenInFront } from './useIsScreenInFront';

interface ModalProps {
  isOpen: boolean;
  /** Escape, "back" or a tap outside. The modal never closes itself; without a handler it cannot be dismissed. */
  onClose?: () => void;
  ignoresBackdrop?: boolean;
  fullScreen?: boolean;
  /** The card rises from the lower edge of the window. */
  atBottom?: boolean;
  /** By default the card takes the focus, so that a stray Enter (a barcode scanner's, say) confirms nothing. */
  initialFocus?: RefObject<HTMLElement | null>;
  /** For the card. */
  className?: string;
  children: ReactNode;
}

/** A card over a dimmed window, on top of the dialogs opened before it. Name it with a `ModalTitle`. */
export function Modal(props: ModalProps) {
  const { isOpen, onClose, ignoresBackdrop, fullScreen, atBottom, initialFocus, className, children } = props;
  // A screen that was left is frozen and could never close its dialog, so the dialog steps aside with it.
  const isShown = useIsScreenInFront() && isOpen;
  const card = useRef<HTMLDivElement>(null);
  const [level, setLevel] = useState(0);
  const requestClose = useEffectEvent(() => onClose?.());

  useLayoutEffect(() => {
    if (!isShown) return;
    const place = enterDialogStack({ requestClose: () => requestClose() });
    setLevel(place.level);
    // A double tap on "Confirm" would sell the item that lies beneath it.
    swallowSecondTap();
    return () => {
      place.leave();
      swallowSecondTap();
    };
  }, [isShown]);

  const onOpenChange = (_open: boolean, details: Dialog.Root.ChangeEventDetails) => {
    details.cancel();
    // Escape is left to the dialog stack, which also knows dialogs that are not nested in one another.
    details.allowPropagation();
    if (details.reason === 'outside-press' && !ignoresBackdrop) onClose?.();
  };

  return (
    <Dialog.Root open={isShown} onOpenChange={onOpenChange}>
      <Dialog.Portal container={layerElement('dialogs')} className={styles.portal} style={{ zIndex: level }}>
        <Dialog.Viewport
          className={classNames(styles.backdrop, fullScreen && styles.fullScreen, atBottom && styles.atBottom)}
        >
          <Dialog.Popup
            ref={card}
            initialFocus={initialFocus ?? card}
            // A second tap must not reach a button of a card that is fading out.
            inert={!isShown}
            className={classNames(styles.card, className)}
          >
            {children}
          </Dialog.Popup>
        </Dialog.Viewport>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

export const ModalTitle = Dialog.Title;
export const ModalDescription = Dialog.Description;

/** The cross in the top right corner of a card. */
export function ModalCloseButton({ onClose }: { onClose: () => void }) {
  const { t } = useTranslation();
  return (
    <IconButton icon="X" size={24} label={t('actions.close')} className={styles.close} onClick={() => onClose()} />
  );
}
