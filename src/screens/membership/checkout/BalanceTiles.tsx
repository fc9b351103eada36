/*
 * Draws the credit, cashback and points tiles and turns each press into a choice through
 * useMemberChoices. The amounts come ready-made from useMemberShares, so nothing is calculated
 * here. Credit and cashback toggle in place, while points are chosen in RedeemPointsModal and
 * given up by pressing the tile again.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMemberChoices, useMemberShares } from '@/checkout/hooks/useMemberChoices';
import { Amount } from '@/components/amounts';
import { Tile } from '@/components/payments';
import type { Membership, VoucherRedemption } from '@/core/database';
import { formatMoney } from '@/core/money';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { havePointsLapsed } from '@/members/rules/points';
import { dateText } from '@/resources/texts';
import { RedeemPointsModal } from '../dialogs/RedeemPointsModal';

/**
 * The minus marks an amount that the choice takes off the bill.
 */
const taken = (amount: number) => <Amount>{`-${formatMoney(amount)}`}</Amount>;

/** The three things that a member can pay with. All that they show is in the store and the database. */
export function BalanceTiles({ member, cashback }: { member: Membership; cashback: VoucherRedemption | null }) {
  const { t } = useTranslation();
  const { now } = useTerminal();
  const { selectCredit, selectCashback, resetPointsRedemption } = useMemberChoices();
  const { membership, terms, shares } = useMemberShares();
  const [isRedeeming, setRedeeming] = useState(false);
  const { creditSelected, cashbackSelected } = membership;
  // The terminal's clock is read at render, so points that lapse while the tiles are open show it
  // at the next render.
  const hasLapsed = havePointsLapsed(member, membership, now());
  // Points have no selected flag of their own; the tile counts as selected once the shares use
  // more than 0 of them.
  const usesPoints = shares.pointsUsed > 0;
  const useBy = cashback?.cashbackExpiresAt;

  // A falsy answer means that the change was refused, and the cashier is told why instead of
  // seeing a tile that does not react.
  function toggleCredit() {
    if (!selectCredit(!creditSelected)) showNotice({ title: t('notifier.alreadyCharged'), alertType: 'warn' });
  }

  // The use-by date of the cashback gives way to the discount once the tile is selected. For
  // lapsed points the remark falls back to expiredPoints when memberPoints is 0: with 0 and 120 it
  // reads 120.
  return (
    <>
      <Tile
        icon="Banknote"
        title={t('checkoutMembership.credit')}
        isSelected={creditSelected}
        hasProblem={shares.isCreditShort}
        remark={shares.isCreditShort ? t('refusal.notEnoughCredit') : undefined}
        onPress={toggleCredit}
      >
        {creditSelected && <Amount>{formatMoney(shares.due)}</Amount>}
      </Tile>
      {cashback && (
        <Tile
          icon="HandCoins"
          title={t('member.cashback')}
          isSelected={cashbackSelected}
          remark={
            useBy && !cashbackSelected
              ? t('checkout.cashbackUseBy', { date: dateText(useBy, 'DD MMM YYYY') })
              : undefined
          }
          onPress={() => selectCashback(!cashbackSelected)}
        >
          <Amount>{formatMoney(terms.cashback)}</Amount>
          {cashbackSelected && taken(shares.cashbackDiscountCents)}
        </Tile>
      )}
      <Tile
        icon="CircleDot"
        title={t(hasLapsed ? 'checkoutMembership.expired' : 'checkoutMembership.points')}
        isSelected={usesPoints}
        disabled={hasLapsed || membership.isDisablePoints}
        remark={hasLapsed ? `${member.memberPoints || member.expiredPoints} ${t('checkoutMembership.pts')}` : undefined}
        onPress={() => (usesPoints ? resetPointsRedemption() : setRedeeming(true))}
      >
        {usesPoints && taken(shares.pointsDiscountCents)}
      </Tile>
      {isRedeeming && <RedeemPointsModal terms={terms} onClose={() => setRedeeming(false)} />}
    </>
  );
}
