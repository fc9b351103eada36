/*
 * Lets a setting be changed to a whole number. NumberRow is a link row that mounts NumberKeypad
 * when pressed, and NumberKeypad checks the number before handing it to onNumber. The keypad can
 * also be used alone, when something other than a row decides that it opens.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { swallowSecondTap } from '@/components/gestures';
import { PriceInputKeypadModal } from '@/components/keypads';
import { SettingLinkRow } from '@/components/rows';
import { showNotice } from '@/core/notices';

interface NumberKeypadProps {
  title: string;
  /** A count of days may be 0; a rate or an amount may not. */
  allowsZero?: boolean;
  onNumber(value: number): void;
  onClose(): void;
}

/** For a whole number. Mount it while it is open. */
export function NumberKeypad({ title, allowsZero, onNumber, onClose }: NumberKeypadProps) {
  const { t } = useTranslation();
  // Closing comes first, so the keypad goes away for a refused number too and onNumber is free to
  // open something else. Zero passes only with allowsZero; otherwise it brings up an error and
  // onNumber isn't called.
  function confirm(value: number) {
    swallowSecondTap();
    onClose();
    if (value > 0 || allowsZero) onNumber(value);
    else showNotice({ title: t('membershipSettings.notifierInvalidRate'), alertType: 'error' });
  }
  return <PriceInputKeypadModal isOpen mode="integer" title={title} onClose={onClose} onConfirm={confirm} />;
}

/**
 * The row takes over onClose, as it owns the open state. Its title labels the row, while
 * keypadTitle becomes the title of the keypad.
 */
interface NumberRowProps extends Omit<NumberKeypadProps, 'onClose'> {
  description: string;
  keypadTitle: string;
}

export function NumberRow({ title, description, keypadTitle, ...keypad }: NumberRowProps) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <SettingLinkRow faIcon="Pencil" title={title} description={description} onPress={() => setOpen(true)} />
      {isOpen && <NumberKeypad {...keypad} title={keypadTitle} onClose={() => setOpen(false)} />}
    </>
  );
}
