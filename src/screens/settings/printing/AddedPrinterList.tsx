/*
 * Lists the added printers with buttons to test, edit and remove each one. The list, its
 * refreshing and the removal belong to the added object given by the parent, while useTestPrint
 * follows the test prints and supplies the modal rendered below the list.
 */
import { useNavigation } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { Button, IconButton } from '@/components/buttons';
import type { SavedPrinter } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import type { AddedPrinters } from '@/printing/hooks/useAddedPrinters';
import { testPrint } from '@/printing/operations/printerSetup';
import { forgetHabits } from '@/printing/operations/sender';
import { PrinterListCard } from './PrinterListCard';
import styles from './printing.module.css';
import { useTestPrint } from './useTestPrint';

export function AddedPrinterList({ added }: { added: AddedPrinters }) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const terminal = useTerminal();
  // One hook call serves all rows, so testPrintModal has to be rendered once beside the list and
  // not inside each row.
  const { followTestPrint, testPrintModal } = useTestPrint();

  // The test print starts as soon as the button is clicked, and its result goes to followTestPrint
  // along with a callback that forgets the habits for this address and port. A click made with the
  // keyboard has a detail of 0, so it passes the double-click check on removal.
  const actionsOf = (printer: SavedPrinter) => (
    <>
      <Button
        variant="success"
        icon="Printer"
        onClick={() => followTestPrint(testPrint(terminal, printer), () => forgetHabits(printer.address, printer.port))}
      >
        {t('printingSettings.testPrint')}
      </Button>
      <IconButton
        icon="SquarePen"
        label={t('actions.edit')}
        className={styles.edit}
        onClick={() => navigation.navigate('AddPrinterScreen', { printer, mode: 'edit' })}
      />
      <IconButton
        icon="Trash2"
        label={t('actions.remove')}
        className={styles.remove}
        // The second click of a double click would meet the next printer, which has moved up.
        onClick={({ detail }) => detail < 2 && added.remove(printer)}
      />
    </>
  );

  return (
    <>
      <PrinterListCard
        title={t('printingSettings.addedPrinter')}
        data={added.printers}
        onPressRefresh={added.refreshAddedPrinters}
        refreshButtonLoading={added.isRefreshing}
        actionsOf={actionsOf}
      />
      {testPrintModal}
    </>
  );
}
