/*
 * Keeps one draft for each printer on the form and turns the drafts into saved printers on submit.
 * The route's request settles the purpose, which chooses between saving an edit and adding, and
 * selects the banner texts. The operation answers `stored` or `roleMissing`: that answer is the
 * key of the banner text, and in the second case also the next state of the form.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatErrorMessage } from '@/core/errors';
import type { RouteParams } from '@/core/navigation';
import { showNotice } from '@/core/notices';
import { type SavedPrinter, useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { addPrinters, savePrinterEdit } from '../operations/printerSetup';
import { draftOf, isValidIpv4, type PrinterDraft, printerOf } from '../rules/printerForm';
import { addressWithRoles, printerAddress } from '../rules/printerRoles';

type Request = NonNullable<RouteParams['AddPrinterScreen']>;

const ONE_ADDED = {
  stored: 'printingSettings.addedPrinter',
  roleMissing: 'printingSettings.selectNamePlaceholder',
} as const;

const BANNERS = {
  manual: ONE_ADDED,
  found: ONE_ADDED,
  edit: { ...ONE_ADDED, stored: 'printingNotifier.printerUpdatedSuccess' },
  bulk: { stored: 'printingNotifier.addedPrintersSuccess', roleMissing: 'printingNotifier.fillPrinterName' },
} as const;

/**
 * The list goes before the single printer, so a request with `printers` is "bulk" even when it
 * holds just one. `mode` counts only when a single printer is given.
 */
function purposeOf({ printers, printer, mode }: Request): keyof typeof BANNERS {
  if (printers) return 'bulk';
  if (!printer) return 'manual';
  return mode === 'edit' ? 'edit' : 'found';
}

/** One form for each printer that is added or edited. Nothing is stored before `submit`. */
export function usePrinterForms(request: Request, onStored: () => void) {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const purpose = purposeOf(request);
  // Without a list there is still one draft, made from `request.printer` or from undefined. The
  // initialiser runs on the first render only, so a later request does not replace what staff have
  // typed.
  const [drafts, setDrafts] = useState(() => (request.printers ?? [request.printer]).map((each) => draftOf(each)));
  const saved = useAppSelector(({ savedPrinterSlice }) => savedPrinterSlice.printers);
  const [state, setState] = useState<'editing' | 'saving' | 'roleMissing'>('editing');

  function describe({ address, port, logicalName }: SavedPrinter): string {
    return `IP: ${address}, Port: ${port}${purpose === 'bulk' ? '' : `, Device: ${logicalName}`}`;
  }

  /** Another entry for the same printer: its address and roles. */
  function twinOf(draft: PrinterDraft): string | undefined {
    const address = printerAddress(draft);
    // The entry under edit is left out by object identity, because its address would match that of
    // its own draft.
    const twins = saved.filter((printer) => printer !== request.printer && printerAddress(printer) === address);
    return twins.length > 0 ? addressWithRoles(address, twins, t) : undefined;
  }

  async function submit() {
    const printers = drafts.map(printerOf);
    const [first] = printers;
    setState('saving');
    try {
      const outcome = await (purpose === 'edit' && request.printer && first
        ? savePrinterEdit(terminal, request.printer, first)
        : addPrinters(terminal, printers));
      const title = t(BANNERS[purpose][outcome]);
      if (outcome === 'stored') {
        // It stays "saving" while the screen slides away, so that a second press stores nothing.
        showNotice({ title, description: printers.map(describe).join('\n'), alertType: 'success' });
        onStored();
      } else {
        showNotice({ title, alertType: 'error' });
        setState(outcome);
      }
    } catch (error) {
      showNotice({ title: formatErrorMessage(error), alertType: 'error' });
      // The drafts are untouched by a failure, so staff can correct them and submit again.
      setState('editing');
    }
  }

  return {
    purpose,
    drafts,
    state,
    twinOf,
    canSubmit: drafts.every(({ address }) => isValidIpv4(address)),
    // `with` copies the list, so React sees a new value. It throws a RangeError for an index
    // outside the list.
    change: (index: number, draft: PrinterDraft) => setDrafts((before) => before.with(index, draft)),
    submit,
  };
}
