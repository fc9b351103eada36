/*
 * Draws the screen's title as its back button. A tap leaves at once or, with `hasConfirmation`,
 * opens a modal that runs the same `leave` when confirmed. `onAccept` therefore runs after the
 * question, and not at all if the user cancels.
 */
import { useNavigation } from '@react-navigation/core';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import { ConfirmationModal } from '../dialogs';
import styles from './ScreenHeader.module.css';

interface ScreenHeaderProps {
  screenTitle: string;
  /** Asks first, for a screen that has something to lose. */
  hasConfirmation?: boolean;
  confirmationHeader?: string;
  confirmationDesc?: string;
  /** Runs just before going back. False says that it leaves the screen by a way of its own. */
  onAccept?: () => unknown;
}

export function ScreenHeader(props: ScreenHeaderProps) {
  const { screenTitle, hasConfirmation, confirmationHeader = '', confirmationDesc = '', onAccept } = props;
  const { t } = useTranslation();
  const navigation = useNavigation();
  const [isAsking, setAsking] = useState(false);

  const leave = () => {
    // Only a strict false keeps the screen from going back. A missing `onAccept`, or one that
    // returns nothing, gives undefined and goes back. The result is not awaited, so a promise goes
    // back too, even one that resolves to false.
    if (onAccept?.() !== false) navigation.goBack();
  };

  return (
    <header className={styles.header}>
      <h1 className={styles.title}>
        <button
          type="button"
          aria-description={t('actions.back')}
          className={styles.back}
          onClick={hasConfirmation ? () => setAsking(true) : leave}
        >
          <AppIcon icon="ChevronLeft" size={20} />
          <span>{screenTitle}</span>
        </button>
      </h1>
      <ConfirmationModal
        isOpen={isAsking}
        onClose={() => setAsking(false)}
        title={confirmationHeader}
        description={confirmationDesc}
        isDestructive
        onConfirm={leave}
      />
    </header>
  );
}
