import { useEffect, useEffectEvent } from 'react';
import { showNotice } from '@/core/notices';
import { type Terminal, useTerminal } from '@/core/terminal';
import { openCashDrawers } from '@/printing/operations/receiptPrinting';
import { i18n, type TextKey } from '@/resources/texts';
import { showSalesRefusal } from '@/sales/hooks/attempt';
import { readTillContext } from '@/till/operations/openSession';
import { TILL_REFUSAL_TEXTS, type TillOutcome, type TillRefusal } from '@/till/rules/tillRefusals';
import { catchUpWithTill } from '../operations/preparation';

/** Fetches the other terminals' work when `isDue` turns true. The answer is dropped once the screen has gone. */
export function useTillCatchUp(isDue: boolean, onDone: (wasChecked: boolean) => void): void {
  const terminal = useTerminal();
  const report = useEffectEvent(onDone);
  useEffect(() => {
    if (!isDue) return;
    let isWanted = true;
    void catchUpWithTill(terminal).then((wasChecked) => isWanted && report(wasChecked));
    return () => {
      isWanted = false;
    };
  }, [terminal, isDue]);
}

export function showTillRefusal(terminal: Terminal, reason: TillRefusal): void {
  const title = i18n.t(TILL_REFUSAL_TEXTS[reason], { till: readTillContext(terminal).posTitle });
  showNotice({ title, alertType: 'warn' });
}

/** Shows a flow's next step, or saves at its last one. */
export function carryOn<Flow extends { step: string; warning?: TextKey }>(
  next: Flow,
  show: (flow: Flow) => void,
  save: (flow: Flow) => void,
): void {
  if (next.warning) showNotice({ title: i18n.t(next.warning), alertType: 'warn' });
  if (next.step === 'save') save(next);
  else show(next);
}

/** Runs a flow's one write and opens the drawer. A refusal becomes a banner; so does a failure, which gives nothing. */
export function writeToTill<Done extends object>(
  terminal: Terminal,
  write: () => TillOutcome<Done>,
): TillOutcome<Done> | undefined {
  try {
    const outcome = write();
    if (outcome.ok) openCashDrawers(terminal);
    else showTillRefusal(terminal, outcome.reason);
    return outcome;
  } catch (error) {
    console.error('[till] write failed:', error);
    showSalesRefusal(error);
    return undefined;
  }
}
