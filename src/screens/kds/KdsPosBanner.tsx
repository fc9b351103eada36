import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Overlay } from '@/components/overlay';
import { sumBy } from '@/core/numbers';
import { type KdsDestination, useAppSelector } from '@/core/store';
import { useKdsDispatcher } from '@/kds/hooks/useKdsServices';
import type { KdsScreenStatus } from '@/kds/operations/dispatcher/dispatcher';
import styles from './KdsPosBanner.module.css';

function ProblemText({ name, unreachable, pending, printFailed, printing }: KdsScreenStatus & { name: string }) {
  const { t } = useTranslation();
  if (!unreachable) return t('kds.banner.cloudOnly', { name });
  const paper = printFailed ? t('kds.banner.printFailed') : printing ? t('kds.banner.printing') : '';
  return `${t('kds.banner.unreachable', { name, count: pending })} ${paper}`;
}

function Problems({ problems }: { problems: (KdsScreenStatus & KdsDestination)[] }) {
  const { t } = useTranslation();
  const unreachable = problems.filter((screen) => screen.unreachable);
  const waiting = sumBy(unreachable, ({ pending }) => pending);
  // One more waiting order than that opens it again.
  const [shrunkAt, setShrunkAt] = useState<number>();
  if (shrunkAt !== undefined && waiting > shrunkAt) setShrunkAt(undefined);

  if (shrunkAt !== undefined) {
    return (
      <button type="button" className={styles.pill} onClick={() => setShrunkAt(undefined)}>
        <span data-grave={unreachable.length > 0}>
          {unreachable.length > 0 ? t('kds.banner.compact', { count: waiting }) : t('kds.banner.compactCloud')}
        </span>
      </button>
    );
  }
  return problems.map((screen) => (
    <button
      key={screen.kdsId}
      type="button"
      className={styles.banner}
      data-grave={screen.unreachable}
      onClick={() => setShrunkAt(waiting)}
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
  const problems = (dispatcher.available ? destinations : [])
    .map((destination) => ({ ...destination, ...dispatcher.status(destination.kdsId) }))
    .filter(({ unreachable, cloudOnly }) => unreachable || cloudOnly);
  if (problems.length === 0) return null;
  return (
    <Overlay layer="kitchenBanner">
      <div className={styles.wrap}>
        <Problems problems={problems} />
      </div>
    </Overlay>
  );
}

/** Warns, over every screen of a selling terminal, while a kitchen screen is not getting its orders as it should. */
export function KdsPosBanner() {
  const destinations = useAppSelector(({ kds }) => kds.destinations);
  return destinations.length > 0 ? <Watch destinations={destinations} /> : null;
}
