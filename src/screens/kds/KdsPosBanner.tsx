/*
 * Joins the stored kitchen screens with the dispatcher's live status for each, and sorts them into
 * problems and claims. Claims ask staff whether a screen at a certain address is theirs; problems
 * are warnings that a tap shrinks into one pill. A screen can be in both groups, and with neither
 * nothing is drawn. How far the warnings were shrunk is remembered only while there is some
 * problem.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import buttons from '@/components/buttons/buttons.module.css';
import { classNames } from '@/components/classNames';
import { swallowSecondTap } from '@/components/gestures';
import { KitchenPill, Overlay } from '@/components/overlay';
import { sumBy } from '@/core/numbers';
import { type KdsDestination, useAppSelector } from '@/core/store';
import { useKdsDispatcher } from '@/kds/hooks/useKdsServices';
import type { KdsScreenStatus } from '@/kds/operations/dispatcher/dispatcher';
import { formatAddress } from '@/kds/rules/screenSetup';
import styles from './KdsPosBanner.module.css';

type ScreenStatus = KdsScreenStatus & KdsDestination;

/**
 * A reachable screen gets one sentence, with pairing ahead of the cloud notice. An unreachable one
 * gets up to three, joined by spaces: how many orders are pending, then pairing, then paper. The
 * filter drops those that do not apply.
 */
function ProblemText({ name, unreachable, pending, printFailed, printing, mustPair }: ScreenStatus) {
  const { t } = useTranslation();
  const reason = mustPair && t('kds.banner.pairAgain', { name });
  if (!unreachable) return reason || t('kds.banner.cloudOnly', { name });
  // A failed print hides the one in progress, so the two are not claimed at once.
  const paper = printFailed ? t('kds.banner.printFailed') : printing && t('kds.banner.printing');
  return [t('kds.banner.unreachable', { name, count: pending }), reason, paper].filter(Boolean).join(' ');
}

function Claim({ kdsId, name, address }: { kdsId: string; name: string; address: string }) {
  const { t } = useTranslation();
  const dispatcher = useKdsDispatcher();
  function answer(isOurs: boolean) {
    swallowSecondTap();
    dispatcher.settleClaim(kdsId, isOurs);
  }
  return (
    <div role="alert" className={styles.banner} data-grave="false">
      <span className={styles.text}>{t('kds.banner.claim', { name, address })}</span>
      <span className={classNames(buttons.answers, styles.answers)}>
        <Button variant="neutral" onClick={() => answer(false)}>
          {t('kds.banner.claimNo')}
        </Button>
        <Button variant="neutral" onClick={() => answer(true)}>
          {t('kds.banner.claimYes')}
        </Button>
      </span>
    </div>
  );
}

/**
 * Its state goes when the last problem does, as the parent then stops rendering it. The next
 * problem therefore starts at full size, even if the former one had been shrunk.
 */
function Problems({ problems }: { problems: ScreenStatus[] }) {
  const { t } = useTranslation();
  const unreachable = problems.filter((screen) => screen.unreachable);
  // Orders are counted for unreachable screens only; what is pending on a reachable one does not
  // reopen the warning.
  const waiting = sumBy(unreachable, ({ pending }) => pending);
  const unpaired = problems.filter(({ mustPair }) => mustPair).length;
  // One more waiting order than that opens it again, as does one more screen that is to be paired.
  const [shrunkAt, setShrunkAt] = useState<{ waiting: number; unpaired: number }>();
  // Set during rendering, so React renders again before anything is painted at the old size;
  // clearing it also ends the condition, so there is no loop. Shrunk at 3 waiting, the warning
  // opens at 4 but stays small if the count drops to 1 and climbs back to 3, because the mark is
  // not lowered.
  if (shrunkAt && (waiting > shrunkAt.waiting || unpaired > shrunkAt.unpaired)) setShrunkAt(undefined);

  if (shrunkAt) {
    // Matters only when all screens can be reached; otherwise the pill gives the number of waiting
    // orders.
    const cause = unpaired > 0 ? 'compactPairAgain' : 'compactCloud';
    return (
      <KitchenPill isGrave={unreachable.length > 0} onClick={() => setShrunkAt(undefined)}>
        {unreachable.length > 0 ? t('kds.banner.compact', { count: waiting }) : t(`kds.banner.${cause}`)}
      </KitchenPill>
    );
  }
  return problems.map((screen) => (
    <button
      key={screen.kdsId}
      type="button"
      className={styles.banner}
      data-grave={screen.unreachable}
      onClick={() => setShrunkAt({ waiting, unpaired })}
    >
      <span className={styles.text}>
        <ProblemText {...screen} />
      </span>
      <span className={styles.hint}>{t('kds.banner.tapToHide')}</span>
    </button>
  ));
}

function Watch({ destinations }: { destinations: readonly KdsDestination[] }) {
  const dispatcher = useKdsDispatcher();
  // With the dispatcher unavailable the list is empty, so nothing is shown. The status is spread
  // last and wins where both have a field of the same name.
  const screens = (dispatcher.available ? destinations : []).map((destination) => ({
    ...destination,
    ...dispatcher.status(destination.kdsId),
  }));
  // A claim explains why a screen is cloud only, so that alone is not reported a second time. A
  // claimed screen that is unreachable or must be paired still appears in both groups.
  const problems = screens.filter(
    ({ unreachable, mustPair, cloudOnly, claimedAt }) => unreachable || mustPair || (cloudOnly && !claimedAt),
  );
  // Rebuilds each entry with `claimedAt` so that its type is no longer optional; a plain filter on
  // a destructured field might not tell the compiler that.
  const claims = screens.flatMap(({ claimedAt, ...screen }) => (claimedAt ? [{ ...screen, claimedAt }] : []));
  if (problems.length === 0 && claims.length === 0) return null;
  return (
    <Overlay isOfKitchen>
      <div className={styles.wrap}>
        {claims.map(({ kdsId, name, claimedAt }) => (
          <Claim key={kdsId} kdsId={kdsId} name={name} address={formatAddress(claimedAt)} />
        ))}
        {problems.length > 0 && <Problems problems={problems} />}
      </div>
    </Overlay>
  );
}

/** Warns, over every screen of a selling terminal, while a kitchen screen is not getting its orders as it should. */
export function KdsPosBanner() {
  const destinations = useAppSelector(({ kds }) => kds.destinations);
  // `Watch` is mounted only when there are destinations, so a terminal without kitchen screens
  // does not run the dispatcher hook.
  return destinations.length > 0 ? <Watch destinations={destinations} /> : null;
}
