/*
 * Sells credit to a member. The operator picks a payment method, keys an amount and, where the
 * credit rules ask for it, confirms that amount before topUpMemberCredit runs. Control goes from
 * askAmount to submitCreditAmount and then to topUp, either directly or by way of answer. The
 * amount waits in state while the question is open.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { PrimaryButton } from '@/components/buttons';
import { ChipGroup } from '@/components/choices';
import { useSmallConfirmationModal } from '@/components/dialogs';
import { swallowSecondTap } from '@/components/gestures';
import { PriceInputKeypadModal } from '@/components/keypads';
import type { Membership } from '@/core/database';
import { formatMoney, getMoneyPrecision } from '@/core/money';
import { showNotice } from '@/core/notices';
import { useMemberOperations } from '@/members/hooks/useMembers';
import { needsConfirmation } from '@/members/rules/credit';
import { usePaymentMethods } from '@/payments/hooks/usePaymentMethods';
import { acceptsCurrency, METHOD_KIND, paymentMethodIcon, paymentTitle } from '@/payments/rules/paymentMethods';
import { wordRefusal } from '@/sales/rules/wordRefusal';
import { useTillLock } from '@/till/hooks/useTillLock';
import styles from '../members.module.css';

export function TopUpSection({ member }: { member: Membership }) {
  const { t } = useTranslation();
  const { topUpMemberCredit } = useMemberOperations();
  const { locked } = useTillLock();
  const { methods: offered, companyCurrency } = usePaymentMethods();
  // Gateway methods are left out of the chips, so a top-up can't be started with one.
  const methods = offered.filter(({ quarnFuncId }) => quarnFuncId !== METHOD_KIND.gateway);
  const [methodId, setMethodId] = useState<number>();
  const [isKeying, setKeying] = useState(false);
  // The amount outlasts the question, which goes on showing it while it fades.
  const [asked, setAsked] = useState({ paid: 0, isOpen: false });
  const { SmallConfirmationModal, showSmallConfirmationModal, hideSmallConfirmationModal } =
    useSmallConfirmationModal();
  // Looked up anew on each render. If the chosen method drops out of the offered list, this turns
  // undefined and the start button is disabled, although methodId still holds the old choice.
  const method = methods.find(({ quarnSubFuncId }) => quarnSubFuncId === methodId);

  // Both the credited amount and the bonus come back from the operation, so the notice reports
  // what was booked and not what was keyed. A thrown refusal is worded for the operator and ends
  // here; callers needn't catch it. The method is passed on under its raw titleName, not the
  // translated title on the chip.
  function topUp(paid: number) {
    try {
      const { credited, bonus } = topUpMemberCredit({
        memberId: member.id,
        paid,
        methodName: method?.titleName ?? 'Unknown',
      });
      const amounts = { credited: formatMoney(credited), bonus: formatMoney(bonus) };
      showNotice({
        title: bonus > 0 ? t('member.creditAddedWithBonus', amounts) : t('member.creditAdded'),
        alertType: 'success',
      });
    } catch (error) {
      showNotice({ title: t('member.creditFailed'), description: wordRefusal(error, t), alertType: 'error' });
    }
  }

  // The keypad closes first, whatever the amount. Zero or less is refused with a notice, an amount
  // that needs no confirmation is booked at once, and the rest is stored in asked before the
  // question opens, since both the question and answer read it from there.
  function submitCreditAmount(paid: number) {
    swallowSecondTap();
    setKeying(false);
    if (paid <= 0) return showNotice({ title: t('notifier.noPricing'), alertType: 'error' });
    if (!needsConfirmation(paid, getMoneyPrecision())) return topUp(paid);
    setAsked({ paid, isOpen: true });
    showSmallConfirmationModal();
  }

  // Serves both buttons of the question. Spreading asked keeps paid and clears only isOpen, so the
  // title doesn't jump to zero during the fade. Once that state has rendered, a late confirmation
  // finds isOpen false and books nothing, which keeps one question from topping up twice.
  function answer(isConfirmed: boolean) {
    swallowSecondTap();
    hideSmallConfirmationModal();
    setAsked({ ...asked, isOpen: false });
    if (isConfirmed && asked.isOpen) topUp(asked.paid);
  }

  // The till is checked before the keypad opens, so nobody keys an amount only to learn that the
  // till must be opened first.
  const askAmount = () =>
    locked ? showNotice({ title: t('till.openTillFirst'), alertType: 'error' }) : setKeying(true);
  // A method that doesn't take the company currency stays visible but disabled, with the reason
  // after its title. Pressing the chosen chip again clears the choice.
  const options = methods.map((offer) => {
    const isAccepted = acceptsCurrency(offer, companyCurrency);
    const title = paymentTitle(offer.titleName, t);
    return {
      value: offer.quarnSubFuncId,
      icon: paymentMethodIcon(offer.quarnFuncId),
      label: isAccepted ? title : `${title} · ${t('payment.currencyNotSupported')}`,
      disabled: !isAccepted,
    };
  });
  return (
    <section className={styles.section}>
      <h2>{t('membershipSettings.addCredit')}</h2>
      <ChipGroup
        label={t('checkout.paymentDesc')}
        options={options}
        value={methodId}
        onPress={(id) => setMethodId(id === methodId ? undefined : id)}
      />
      <PrimaryButton
        buttonText={t('membershipSettings.addCreditButton')}
        className={styles.start}
        disabled={!method}
        buttonAction={askAmount}
      />
      <PriceInputKeypadModal
        isOpen={isKeying}
        description={`${member.name} · ${method?.titleName}`}
        onClose={() => setKeying(false)}
        onConfirm={submitCreditAmount}
      />
      <SmallConfirmationModal
        title={t('membershipSettings.confirmCredit', { amount: formatMoney(asked.paid) })}
        onConfirm={() => answer(true)}
        onClose={() => answer(false)}
      />
    </section>
  );
}
