import type { FormEvent, ReactNode, RefObject } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '../buttons';
import buttons from '../buttons/buttons.module.css';
import { classNames } from '../classNames';
import styles from './Dialog.module.css';
import { Modal, ModalDescription, ModalTitle } from './Modal';

interface DialogProps {
  isOpen: boolean;
  /** The cross, Escape, "back" or a tap outside. */
  onClose: () => void;
  title: string;
  description?: string;
  /** Buttons, the main one last: every dialog shows it first. They stay in sight while the body scrolls. */
  actions?: ReactNode;
  /** Makes it a form, sent by its `type="submit"` button or by Enter in a field. A tap outside then loses no entry. */
  onSubmit?: () => void;
  /** A tap outside does nothing, as in every form. */
  ignoresBackdrop?: boolean;
  /** Work is under way: the dialog can be neither dismissed nor submitted. */
  busy?: boolean;
  /** 420, 560 or 820 wide. */
  size?: 'small' | 'medium' | 'large';
  initialFocus?: RefObject<HTMLElement | null>;
  /** For the card. */
  className?: string;
  children?: ReactNode;
}

function DialogCard(props: DialogProps & { atBottom?: boolean }) {
  const {
    onClose,
    title,
    description,
    actions,
    onSubmit,
    busy,
    size = 'medium',
    className,
    children,
    ...modal
  } = props;
  const { t } = useTranslation();
  const Frame = onSubmit ? 'form' : 'div';

  function submit(event: FormEvent) {
    event.preventDefault();
    // React would hand the event on to the form of a dialog beneath.
    event.stopPropagation();
    if (!busy) onSubmit?.();
  }

  return (
    <Modal
      {...modal}
      onClose={busy ? undefined : onClose}
      ignoresBackdrop={modal.ignoresBackdrop ?? Boolean(onSubmit)}
      className={classNames(styles.card, styles[size], className)}
    >
      <Frame className={styles.frame} onSubmit={onSubmit && submit}>
        <div className={styles.head}>
          <ModalTitle className={styles.title}>{title}</ModalTitle>
          {description && <ModalDescription className={styles.description}>{description}</ModalDescription>}
        </div>
        {children && <div className={styles.body}>{children}</div>}
        {actions && <div className={classNames(buttons.answers, styles.actions)}>{actions}</div>}
        <IconButton
          icon="X"
          label={t('actions.close')}
          disabled={busy}
          className={styles.close}
          onClick={() => onClose()}
        />
      </Frame>
    </Modal>
  );
}

/** The common layout of a dialog: a title, a body that scrolls, and actions. */
export function Dialog(props: DialogProps) {
  return <DialogCard {...props} />;
}

/** A `Dialog` that rises from the lower edge, within reach of the hand: for picking from a list. */
export function BottomSheet(props: DialogProps) {
  return <DialogCard {...props} atBottom />;
}
