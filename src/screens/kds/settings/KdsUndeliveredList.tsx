/*
 * Lists tickets that haven't reached their kitchen screen and offers to retry, print or discard
 * each one. The records come from the dispatcher on each render, and the buttons call the same
 * dispatcher with the record's id. Nothing is rendered when there are no such records.
 */
import dayjs from 'dayjs';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { swallowSecondTap } from '@/components/gestures';
import { Card } from '@/components/surfaces';
import type { KdsOutboxV2 } from '@/core/database';
import { showNotice } from '@/core/notices';
import type { KdsDestination } from '@/core/store';
import { useKdsDispatcher } from '@/kds/hooks/useKdsServices';
import type { KdsDispatcher } from '@/kds/operations/dispatcher/dispatcher';
import { printInputOf } from '@/kds/rules/outbox';
import { readTicketPayload } from '@/kds/rules/ticket';
import forms from '../forms.module.css';

/**
 * Caps the rows, not the records: with 25 undelivered tickets 20 are listed, and the others move
 * up as earlier ones leave.
 */
const LISTED = 20;

interface EntryProps {
  record: KdsOutboxV2;
  screenName: string;
  dispatcher: KdsDispatcher;
}

function Entry({ record, screenName, dispatcher }: EntryProps) {
  const { t } = useTranslation();
  const [isPrinting, setPrinting] = useState(false);
  const { id, createdAt, fallbackPrintedAt } = record;
  // What was never left off paper has nothing to print.
  const isPrintable = !fallbackPrintedAt && printInputOf(record).length > 0;

  // A falsy result from printNow counts as a failure and raises an error notice. The busy state
  // ends after either result, so the button can be pressed again.
  async function print() {
    setPrinting(true);
    if (!(await dispatcher.printNow(id))) showNotice({ title: t('printingText.printingFailed'), alertType: 'error' });
    setPrinting(false);
  }

  // The dash stands in for an unreadable payload and for an empty label alike. Retry and discard
  // remain available after a fallback print; only the print button goes.
  return (
    <li className={forms.split}>
      <div>
        <b>{`${readTicketPayload(record)?.order.label || '—'} → ${screenName}`}</b>
        <p className={forms.hint}>
          {`${dayjs(createdAt).format('LT')} · ${t(fallbackPrintedAt ? 'kds.undelivered.printed' : 'kds.undelivered.notPrinted')}`}
        </p>
      </div>
      <div className={forms.buttons}>
        <Button variant="tinted" onClick={() => dispatcher.retryNow(id)}>
          {t('kds.undelivered.retry')}
        </Button>
        {isPrintable && (
          <Button variant="tinted" busy={isPrinting} onClick={print}>
            {t('kds.undelivered.print')}
          </Button>
        )}
        <Button variant="dangerTinted" onClick={() => dispatcher.discard(id)}>
          {t('kds.undelivered.discard')}
        </Button>
      </div>
    </li>
  );
}

export function KdsUndeliveredList({ destinations }: { destinations: readonly KdsDestination[] }) {
  const { t } = useTranslation();
  const dispatcher = useKdsDispatcher();
  const records = dispatcher.undelivered().slice(0, LISTED);
  if (records.length === 0) return null;
  // Records can outlive their screen's entry in destinations, in which case the row shows the bare
  // kdsId.
  const nameOf = (kdsId: string) => destinations.find((screen) => screen.kdsId === kdsId)?.name ?? kdsId;
  // The tap guard sits on the list and listens in the capture phase, so it sees a click in any row
  // before the row's button does.
  return (
    <Card title={t('kds.undelivered.title')} description={t('kds.undelivered.description')}>
      <ul className={forms.list} onClickCapture={swallowSecondTap}>
        {records.map((record) => (
          <Entry key={record.id} record={record} screenName={nameOf(record.kdsId)} dispatcher={dispatcher} />
        ))}
      </ul>
    </Card>
  );
}
