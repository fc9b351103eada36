/*
 * Draws one ticket as a card: timer bar, title, badges, lines and the button that bumps or undoes.
 * `cardFacts` works out the state that doesn't depend on the clock, while tone, "new" badge and
 * timers come from callbacks run every second. Taps leave through `CardActions` with the ids they
 * concern; the card itself changes no data.
 */
import { memo } from 'react';
import { useTranslation } from 'react-i18next';
import { swallowSecondTap } from '@/components/gestures';
import { useEverySecond } from '@/components/useEverySecond';
import type { KdsStationSettings } from '@/core/store';
import {
  cardFacts,
  formatElapsed,
  isRecent,
  type KdsBoardCard,
  labelOf,
  receiptBeside,
  timerFraction,
  timerTone,
} from '@/kds/rules/card';
import { AppIcon } from '@/resources/icons';
import type { TextKey } from '@/resources/texts';
import styles from './KdsTicketCard.module.css';
import { TicketLine } from './TicketLine';

/**
 * `as const` keeps the literal keys for the translation calls, and `satisfies` checks that each
 * value is a known text.
 */
export const ORDER_TYPE_LABEL_KEYS = {
  dine_in: 'kds.board.dineIn',
  takeaway: 'kds.board.takeaway',
  pickup: 'kds.board.pickupOrder',
  qr: 'kds.board.qr',
  grab: 'kds.board.grab',
  delivery: 'kds.board.delivery',
} as const satisfies Record<string, TextKey>;

export interface CardActions {
  onToggleLine(ticketId: string, lineId: string): void;
  /**
   * Takes the dish's item id instead of a ticket and line, because the long press concerns the
   * dish itself and not this one order.
   */
  onLongPressLine(itemId: string, name: string): void;
  onBump(ticketId: string): void;
  onUndo(ticketId: string): void;
}

interface KdsTicketCardProps {
  card: KdsBoardCard;
  station: KdsStationSettings;
  selected: boolean;
  /**
   * Must keep its identity between renders, or `memo` can't skip a card whose ticket stayed the
   * same.
   */
  actions: CardActions;
}

/**
 * Split off from the card so that the bar's movement each second redraws this one element and not
 * all the lines.
 */
function TimerBar({ since, lateMinutes }: { since: Date; lateMinutes: number }) {
  // The fraction scales the bar horizontally: 0.5 becomes "0.5 1", half the width at full height.
  const fraction = useEverySecond((now) => timerFraction(since, now, lateMinutes));
  return <div style={{ scale: `${fraction} 1` }} />;
}

function Elapsed({ since }: { since: Date }) {
  // The width is set from the number of characters, five of them giving 5ch, so the pill doesn't
  // twitch as narrow and wide digits alternate.
  const text = useEverySecond((now) => formatElapsed(since.getTime(), now));
  return (
    <span className={styles.elapsed}>
      <time style={{ width: `${text.length}ch` }}>{text}</time>
    </span>
  );
}

function OrderFacts({ order }: Pick<KdsBoardCard['ticket'], 'order'>) {
  const { t } = useTranslation();
  // Searches the entries instead of indexing, since an order may have a type that isn't in the
  // map. Then `?? []` leaves `typeKey` undefined and the type is omitted from the text.
  const [, typeKey] = Object.entries(ORDER_TYPE_LABEL_KEYS).find(([type]) => type === order.type) ?? [];
  // Facts that don't apply are falsy and get filtered out before joining, so no stray dot remains.
  // A takeaway with a head count of 0 and no operator shows its type alone.
  const facts = [typeKey && t(typeKey), order.headCount > 0 && t('kds.board.pax', { count: order.headCount })];
  return <p className={styles.facts}>{[...facts, order.operator].filter(Boolean).join(' · ')}</p>;
}

/** One ticket. Its timers draw themselves; the rest is drawn when the ticket or its lateness changes. */
export const KdsTicketCard = memo(function KdsTicketCard({ card, station, selected, actions }: KdsTicketCardProps) {
  const { t } = useTranslation();
  const { ticketId, ticket, receivedAt } = card;
  // Gets no `now`, so whatever depends on the time has to be worked out separately below.
  const facts = cardFacts(card, station);
  // Voided outranks finished. When both hold, the tone is still 'late', the pill reads void and
  // the done count is hidden.
  const { isFinished, isOrderVoided, action } = facts;
  // A voided order takes the late tone whatever its age.
  const tone = useEverySecond((now) => (isOrderVoided ? 'late' : timerTone(receivedAt, now, station)));
  // The badge goes when the ticket is first touched or is no longer recent, whichever comes first.
  const isNew = useEverySecond((now) => facts.isUntouched && isRecent(card, now));
  // False when the station hides receipt numbers, which renders nothing.
  const receiptNo = station.showReceiptNo && receiptBeside(ticket);

  // The handler and the button's label use the same `action`, so a press does what the label says.
  function press() {
    // "Undo", or the next order's button, comes to lie under the finger.
    swallowSecondTap();
    if (action === 'undo') actions.onUndo(ticketId);
    else actions.onBump(ticketId);
  }

  return (
    <article
      aria-label={labelOf(ticket)}
      aria-current={selected}
      className={styles.card}
      data-tone={isFinished && !isOrderVoided ? 'finished' : tone}
    >
      <div className={styles.bar}>
        {isFinished ? <div /> : <TimerBar since={receivedAt} lateMinutes={station.lateMinutes} />}
      </div>
      <header className={styles.head}>
        <div className={styles.title}>
          <h2 data-long={labelOf(ticket).length > 8}>{labelOf(ticket)}</h2>
          <span className={styles.pill}>
            {!isOrderVoided && <AppIcon icon={isFinished ? 'Check' : 'Clock'} size={16} />}
            {isOrderVoided ? t('kds.board.void') : isFinished ? t('kds.board.ready') : <Elapsed since={receivedAt} />}
          </span>
        </div>
        <OrderFacts order={ticket.order} />
        <div className={styles.badges}>
          {receiptNo && <span className={styles.receipt}>{receiptNo}</span>}
          {card.isTest && <b>{t('kds.board.test')}</b>}
          {isNew && <b className={styles.new}>{t('kds.board.new')}</b>}
          {ticket.flags.isAddOn && <b className={styles.addOn}>{t('kds.board.addOn')}</b>}
          {card.isDemo && <b>{t('kds.board.demo')}</b>}
        </div>
        {isOrderVoided && <b className={styles.voided}>{t('kds.board.orderVoided')}</b>}
        {facts.isCooking && <b className={styles.cooking}>{t('kds.board.cooking')}</b>}
        {facts.areStationsReady && <b className={styles.stationsReady}>{t('kds.board.allStationsReady')}</b>}
      </header>

      {facts.lines.map((line) => {
        // A line without an item id gets no long press, as there is no dish to mark as sold out.
        const { lineId, itemId, name } = line.item;
        return (
          <TicketLine
            key={lineId}
            {...line}
            card={card}
            isFinished={isFinished}
            hasStartHint={station.role === 'prep'}
            onToggle={() => actions.onToggleLine(ticketId, lineId)}
            onLongPress={itemId ? () => actions.onLongPressLine(itemId, name) : undefined}
          />
        );
      })}

      {ticket.order.remark && (
        <p className={styles.remark}>
          <AppIcon icon="MessageSquare" size={16} />
          <span>{ticket.order.remark}</span>
        </p>
      )}
      <footer className={styles.foot}>
        {!isOrderVoided && <span>{`${facts.doneCount} / ${facts.lineCount}`}</span>}
        <button
          type="button"
          className={styles.bump}
          data-action={facts.isAllDone ? 'allDone' : action}
          onClick={press}
        >
          <AppIcon icon={action === 'undo' ? 'Undo2' : 'Check'} size={20} strokeWidth={3} />
          {t(`kds.board.${action}`)}
        </button>
      </footer>
    </article>
  );
});
