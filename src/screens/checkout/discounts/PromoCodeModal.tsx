/*
 * Checks a typed promo code against the stored ones and lets staff apply the discount it stands
 * for. The field text is copied to a second state after a pause, and a verdict exists only while
 * the two agree. That verdict drives the error, the preview line and the apply button.
 */
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type BillDiscount, judgePromoCode } from '@/checkout/rules/billDiscounts';
import { Button } from '@/components/buttons';
import { Dialog } from '@/components/dialogs';
import { TextField } from '@/components/fields';
import { useQuery } from '@/core/database';
import { formatMoney } from '@/core/money';
import { useTerminal } from '@/core/terminal';
import { DISCOUNT } from '@/sales/rules/linePricing';
import styles from './discounts.module.css';

/** One code can be the beginning of another, so none is judged in the middle of typing. */
const PAUSE_MS = 500;

/**
 * A percentage with parameter 15 reads 15%; other kinds read as money.
 */
const valueText = ({ billDiscFeat, billDiscParam }: BillDiscount) =>
  billDiscFeat === DISCOUNT.percentage ? `${billDiscParam}%` : formatMoney(billDiscParam);

/** Mount it while it is open. */
export function PromoCodeModal(props: { setBillDisc(discount: BillDiscount): void; onClose(): void }) {
  const { t } = useTranslation();
  const { now } = useTerminal();
  const codes = useQuery((db) => db.query('PromoCodeV2'));
  const field = useRef<HTMLInputElement>(null);
  const [text, setText] = useState('');
  const [textAtPause, setTextAtPause] = useState('');
  // Each change of the text cancels the running timer, so only the last one in a burst gets
  // through. The cleanup also stops it when the dialog closes.
  useEffect(() => {
    const timer = setTimeout(() => setTextAtPause(text), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [text]);
  // After a pause on AB, typing C makes the texts differ at once, so the verdict on AB is gone
  // before ABC can be submitted. Going back to AB within the pause brings it back without a wait.
  const result = text === textAtPause ? judgePromoCode(codes, text, now()) : undefined;

  // Undefined means not judged yet and shows no error; only an explicit false does. A submit
  // passes on the discount and leaves closing to the parent. Input is put in capitals before it is
  // stored, so codes are judged in that form.
  return (
    <Dialog
      isOpen
      size="small"
      title={t('discount.promoCodeTitle')}
      description={t('discount.promoCodeDesc')}
      initialFocus={field}
      onClose={props.onClose}
      onSubmit={() => result?.isValid && props.setBillDisc(result.discount)}
      actions={
        <Button large type="submit" disabled={!result?.isValid}>
          {t('discount.apply')}
        </Button>
      }
    >
      <div className={styles.promo} data-valid={result?.isValid}>
        <TextField
          ref={field}
          icon="Ticket"
          label={t('discount.promoCodeShort')}
          placeholder={t('discount.enterPromoCodeDesc')}
          autoCapitalize="characters"
          autoCorrect="off"
          value={text}
          onChangeText={(typed) => setText(typed.toUpperCase())}
          error={result?.isValid === false ? t('discount.promoCodeExpired') : undefined}
        />
        {result?.isValid && (
          <p role="status">{`${result.title} — ${t('discount.title')}: ${valueText(result.discount)}`}</p>
        )}
      </div>
    </Dialog>
  );
}
