/*
 * Lets staff turn a member's points into a discount on the current checkout. The typed text is the
 * one piece of state: the number, the points used, the discount and the highlighted preset are all
 * worked out from it on each render. A preset writes its points into the same text, so tapping and
 * typing follow one path. Submitting hands the number to the checkout, which either answers with a
 * refusal, leaving the dialog open, or accepts it, and the dialog closes.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMemberChoices } from '@/checkout/hooks/useMemberChoices';
import { Chip } from '@/components/choices';
import { Dialog } from '@/components/dialogs';
import { TextField } from '@/components/fields';
import { swallowSecondTap } from '@/components/gestures';
import { formatMoney } from '@/core/money';
import { showNotice } from '@/core/notices';
import { POINTS_UNIT, type RedemptionTerms, redeemPoints, redemptionPresets } from '@/members/rules/points';
import styles from './dialogs.module.css';
import { FormActions } from './FormActions';

/** Mount it while it is open. */
export function RedeemPointsModal({ terms, onClose }: { terms: RedemptionTerms; onClose(): void }) {
  const { t } = useTranslation();
  const { applyPointsRedemption } = useMemberChoices();
  const [text, setText] = useState('');
  // Typing is stripped to digits, so this is not NaN for typed text; an empty field counts as 0.
  const entered = Number(text);
  // A preview that books nothing. If 500 is entered and `used` comes back as 300, the output adds
  // the note that it is capped at 300; with `used` at 0 the note stays away.
  const { used, discount } = redeemPoints(entered, terms);

  function apply() {
    // Sends the number as entered, not the capped `used`. A refusal is the last part of a text
    // key.
    const refusal = applyPointsRedemption(entered);
    if (refusal) return showNotice({ title: t(`checkoutMembership.${refusal}`), alertType: 'error' });
    swallowSecondTap();
    onClose();
  }

  const available = `${terms.points.toLocaleString()} ${t('checkoutMembership.ptsAvailable')}`;
  const rate = `${terms.pointsRedeemRate} ${t('checkoutMembership.pts')} = ${formatMoney(POINTS_UNIT)}`;
  return (
    <Dialog
      isOpen
      size="small"
      title={t('checkoutMembership.redeemPoints')}
      description={`${available}  ·  ${rate}`}
      onClose={onClose}
      onSubmit={apply}
      actions={<FormActions submitText={t('checkoutMembership.apply')} onCancel={onClose} />}
    >
      <div className={styles.presets}>
        {redemptionPresets(terms).map(({ amount, points, isPossible }) => (
          <Chip
            key={amount ?? 'max'}
            label={amount ? formatMoney(amount) : t('checkoutMembership.max')}
            disabled={!isPossible}
            selected={text === String(points)}
            onPress={() => setText(String(points))}
          />
        ))}
      </div>
      <TextField
        inputMode="numeric"
        maxLength={9}
        label={t('checkoutMembership.enterCustom')}
        placeholder={t('checkoutMembership.enterCustomDesc')}
        value={text}
        onChangeText={(edited) => setText(edited.replace(/\D/g, ''))}
      />
      <output className={styles.discount}>
        {`${t('checkoutMembership.discountLabel')}: ${formatMoney(discount)}`}
        {used > 0 && used !== entered && <small>{` (${t('checkoutMembership.cappedAt', { points: used })})`}</small>}
      </output>
    </Dialog>
  );
}
