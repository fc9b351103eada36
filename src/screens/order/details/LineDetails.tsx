/*
 * Opens a line of the bill in the shared sheet and writes the changes back on confirming. The
 * draft is a copy, so the line stays as it is until `applyLineEdit` runs. The outcome of that call
 * picks the notice.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useDatabase } from '@/core/database';
import { type AlertType, showNotice } from '@/core/notices';
import { useEditedLine } from '@/ordering/hooks/useEditedLine';
import type { LineEditOutcome } from '@/ordering/operations/lineEditing';
import { modifiersOfLine } from '@/ordering/rules/modifierChoices';
import type { TextKey } from '@/resources/texts';
import { showSalesRefusal } from '@/sales/hooks/attempt';
import { ItemDetailsModal, type ItemDraft } from './ItemDetailsModal';
import { ItemPricePill } from './ItemPricePill';

const NOTICES = {
  updated: ['notifier.itemUpdated', 'success'],
  removed: undefined,
  sentLineUpdated: ['notifier.modifierOrNoteNotUpdated', 'warn'],
  sentLineVoided: ['notifier.itemUpdated', 'success'],
} satisfies Record<LineEditOutcome, [TextKey, AlertType] | undefined>;

interface LineDetailsProps {
  /** Of a cart line or a sent one. */
  lineId: string;
  onClose: () => void;
}

/** Edits a line of the open bill; of a sent line only the quantity, downwards. It closes when the line goes. */
export function LineDetails({ lineId, onClose }: LineDetailsProps) {
  const { t } = useTranslation();
  const db = useDatabase();
  const { line, isSent, applyLineEdit } = useEditedLine(lineId);
  // Runs once, at mounting, so later changes to the line do not overwrite what is being typed. If
  // the line is missing by then, the draft stays undefined.
  const [draft, setDraft] = useState<ItemDraft | undefined>(
    () =>
      line && {
        qty: line.qty,
        noteRemarks: line.noteRemarks,
        modifiers: modifiersOfLine(line, db.query('ModifierV2').all()),
      },
  );

  const isGone = !line;
  // Calls the latest `onClose` without making it a dependency. Parents pass a new function at each
  // render, and the effect should run only when `isGone` changes.
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (isGone) close();
  }, [isGone]);
  // Stands below all hooks, which have to run in every render. Nothing is drawn until the effect
  // has closed the sheet.
  if (!line || !draft) return null;

  const confirm = () => {
    try {
      // The draft is spread after the line, so its quantity, note and modifiers win. For `removed`
      // the table holds undefined, and no notice appears.
      const notice = NOTICES[applyLineEdit({ ...line, ...draft, isSent })];
      if (notice) showNotice({ title: t(notice[0]), alertType: notice[1] });
    } catch (error) {
      showSalesRefusal(error);
    }
    // Reached after a refusal too: the error is shown and the draft is dropped.
    onClose();
  };

  return (
    <ItemDetailsModal
      isMode="edit"
      itemData={line}
      price={<ItemPricePill amount={line.subtotal} discount={line.itemDiscAmount} />}
      isSent={isSent}
      maximum={isSent ? line.qty : undefined}
      draft={draft}
      onChange={setDraft}
      onConfirm={confirm}
      onClose={onClose}
    />
  );
}
