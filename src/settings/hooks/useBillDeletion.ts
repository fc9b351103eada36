/*
 * Runs the deletion of all bills for a settings page and words its outcome as a notice.
 * `isDeleting` is true from the call until the outcome is known, so the page can show that work is
 * under way.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { wordRefusal } from '@/sales/rules/wordRefusal';
import { deleteAllBills } from '../operations/deleteAllBills';

export function useBillDeletion() {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const [isDeleting, setDeleting] = useState(false);

  async function deleteBills() {
    setDeleting(true);
    try {
      const outcome = await deleteAllBills(terminal);
      if (outcome === 'deleted') return showNotice({ title: t('aboutSettings.billsDeleted'), alertType: 'warn' });
      // Both remaining outcomes, "notUploaded" and "notAllowed", mean that no bill was touched, so
      // they share the description below.
      const title = t(
        outcome === 'notUploaded' ? 'connectivitySettings.pushDataFailed' : 'aboutSettings.billsNotDeleted',
      );
      showNotice({ title, description: t('aboutSettings.nothingDeleted'), alertType: 'error' });
    } catch (error) {
      console.error('The bills were not deleted:', error);
      showNotice({ title: wordRefusal(error, t, 'aboutSettings.billsNotDeleted'), alertType: 'error' });
    } finally {
      // Runs after the early return above too.
      setDeleting(false);
    }
  }

  return { isDeleting, deleteBills };
}
