/*
 * Edits the remark of a bill in a text area, filled with the remark it has now. Confirming submits
 * the dialog and saves the trimmed text, while clearing saves an empty remark at once. Both go
 * through `save`, which closes the dialog only after the update has succeeded.
 */
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Dialog } from '@/components/dialogs';
import { TextArea } from '@/components/fields';
import type { TransactionV2 } from '@/core/database';
import { showNotice } from '@/core/notices';
import { useTransaction } from '@/sales/hooks/useTransaction';
import { LONGEST_REMARK } from '@/sales/rules/remarks';
import { wordRefusal } from '@/sales/rules/wordRefusal';
import { useTableWording } from '@/tables/hooks/useTableWording';

export function TransactionRemarkModal({ bill, onClose }: { bill: TransactionV2 | undefined; onClose: () => void }) {
  const { t } = useTranslation();
  const { tableLabel } = useTableWording();
  const { updateTransactionRemark } = useTransaction();
  // The bill is read for the first render only. A remark that changes elsewhere while the dialog
  // is open does not replace what is being typed.
  const [text, setText] = useState(bill?.transactionRemark ?? '');
  const field = useRef<HTMLTextAreaElement>(null);

  function save(remark: string) {
    try {
      // Comes first because it can throw. The dialog then stays open with the text still in it,
      // and the notice explains the refusal.
      updateTransactionRemark(bill?.id ?? '', remark);
      onClose();
      showNotice({ title: t('menuFuncOptions.transactionRemarkSaved'), alertType: 'success' });
    } catch (error) {
      const description = wordRefusal(error, t);
      showNotice({ title: t('menuFuncOptions.transactionRemarkFailed'), description, alertType: 'error' });
    }
  }

  // Confirm has no handler of its own: as a submit button it triggers the dialog's `onSubmit`.
  // Clear calls `save` directly and ignores the text in the field.
  const actions = (
    <>
      <Button variant="dangerTinted" onClick={() => save('')}>
        {t('actions.clear')}
      </Button>
      <Button type="submit">{t('actions.confirm')}</Button>
    </>
  );
  return (
    <Dialog
      isOpen
      onClose={onClose}
      onSubmit={() => save(text.trim())}
      title={t('menuFuncOptions.transactionRemarkTitle')}
      description={
        bill?.tableName ? tableLabel(!bill.isAutoTable, bill.tableName) : t('menuFuncOptions.transactionRemarkDesc')
      }
      initialFocus={field}
      actions={actions}
    >
      <TextArea
        ref={field}
        label={t('transaction.remark')}
        placeholder={t('menuFuncOptions.transactionRemarkPlaceholder')}
        maxLength={LONGEST_REMARK}
        value={text}
        onChangeText={setText}
        onFocus={({ target }) => target.setSelectionRange(text.length, text.length)}
      />
    </Dialog>
  );
}
