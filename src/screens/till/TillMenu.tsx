/*
 * Draws the till's menu: a heading that says whether the till is open, the warnings that apply,
 * then the cards that lead to the till's screens. Nearly all of it hangs on `openSession` from
 * `useTill`, which colours the badge, locks cards and swaps the card for opening with the one for
 * closing. The warnings fetch what they need through their own hooks and render nothing when there
 * is nothing to say. A press on a card goes to the function from `useShowTillScreen`, which puts
 * the chosen screen in place of whatever the till's stack holds.
 */
import { useSyncExternalStore } from 'react';
import { createTicker } from '@/components/createTicker';
import { Badge } from '@/components/indicators';
import { MenuCard, type MenuEntry } from '@/components/menu';
import { Notice } from '@/components/surfaces';
import { useNetworkStatus } from '@/core/backend';
import type { TillSessionV2 } from '@/core/database';
import { MINUTE_MS } from '@/core/durations';
import { useTerminal } from '@/core/terminal';
import { attempt } from '@/sales/hooks/attempt';
import { useRejectedClose, useTill, useWaitingTillRecords } from '@/till/hooks/useTill';
import { useTillFormat } from '@/till/hooks/useTillFormat';
import { dismissRejectedClose } from '@/till/operations/tillActions';
import { isOpenTooLong } from '@/till/rules/tillSessions';
import { TillIcon } from './parts';
import styles from './till.module.css';
import { useShowTillScreen } from './useTillNavigation';

/**
 * Made once, outside the components, because `useSyncExternalStore` subscribes anew whenever it is
 * handed a different subscribe function.
 */
const everyMinute = createTicker(MINUTE_MS);

function RejectedClose({ companySchema }: { companySchema: string }) {
  const terminal = useTerminal();
  const { t, dateTime } = useTillFormat();
  const session = useRejectedClose(companySchema);
  // Must stay below the hooks, which React needs to run in the same order on each render.
  if (!session) return null;
  // The name and the time may be missing, and then an empty text fills their place in the
  // sentence. An empty `posTitle` gives way to `posId`.
  const { id, posTitle, posId, closedByName, closedAt } = session;
  return (
    <Notice tone="error" onDismiss={() => attempt(() => dismissRejectedClose(terminal, id))}>
      {t('till.closeRejected', {
        till: posTitle || posId,
        name: closedByName ?? '',
        time: closedAt ? dateTime(closedAt) : '',
      })}
    </Notice>
  );
}

function LongShift({ session }: { session: TillSessionV2 }) {
  const { now } = useTerminal();
  const { t, dateTime } = useTillFormat();
  // The clock is read inside the snapshot, so each tick asks again with the current time. The
  // snapshot is a boolean, so ticks redraw the notice only when the answer flips, not every
  // minute.
  const isTooLong = useSyncExternalStore(everyMinute, () => isOpenTooLong(session, now()));
  return isTooLong && <Notice tone="warn">{t('till.openTooLong', { time: dateTime(session.openedAt) })}</Notice>;
}

function WaitingRecords() {
  const { t } = useTillFormat();
  const count = useWaitingTillRecords();
  // The comparison matters: `count && …` would print a bare 0 when nothing waits.
  return count > 0 && <Notice tone="warn">{t('till.waitingUpload', { count })}</Notice>;
}

export function TillMenu() {
  const { t, dateTime } = useTillFormat();
  const { isOnline } = useNetworkStatus();
  const { context, openSession } = useTill();
  const showTillScreen = useShowTillScreen();
  const { posId, posTitle, outletName, companySchema } = context;
  // Goes to the summary and cash cards, which need an open session. The closure history takes no
  // lock and can be read while the till is closed.
  const locked = !openSession;

  const cards: MenuEntry[] = [
    {
      title: t('till.liveSummary'),
      description: t('till.menuSummaryHelp'),
      route: 'TillSummaryScreen',
      icon: 'Activity',
      locked,
    },
    openSession
      ? {
          title: t('till.closeTill'),
          description: t('till.menuCloseHelp'),
          route: 'CloseTillScreen',
          icon: 'Lock',
          tone: 'error',
        }
      : {
          title: t('till.openTill'),
          description: t('till.menuOpenHelp'),
          route: 'OpenTillScreen',
          icon: 'LockOpen',
          tone: 'success',
        },
    {
      title: t('till.menuCashTitle'),
      description: t('till.menuCashHelp'),
      route: 'CashMovementScreen',
      icon: 'HandCoins',
      locked,
    },
    {
      title: t('till.closureHistory'),
      description: t('till.menuHistoryHelp'),
      route: 'ClosureHistoryScreen',
      subpages: ['TillReportScreen'],
      icon: 'History',
    },
  ];

  // The name of the till is not said twice: with `posId` "T1" and `posTitle` "T1" the line starts
  // "T1", with `posTitle` "Bar" it starts "T1 Bar".
  return (
    <>
      <div className={styles.menuHead}>
        <div className={styles.status}>
          <TillIcon size={26} strokeWidth={2} />
          <h1>{t('till.title')}</h1>
          <Badge tone={openSession ? 'success' : 'error'}>
            {t(openSession ? 'till.statusOpen' : 'till.statusClosed')}
          </Badge>
        </div>
        <p className={styles.muted}>{`${posTitle === posId ? posId : `${posId} ${posTitle}`} · ${outletName}`}</p>
        {openSession && (
          <p className={styles.muted}>
            {t('till.openedBy', { name: openSession.openedByName, time: dateTime(openSession.openedAt) })}
          </p>
        )}
      </div>
      <RejectedClose companySchema={companySchema} />
      {openSession && <LongShift session={openSession} />}
      {!isOnline && <WaitingRecords />}
      {cards.map((card) => (
        <MenuCard key={card.route} item={card} onOpen={showTillScreen} />
      ))}
    </>
  );
}
