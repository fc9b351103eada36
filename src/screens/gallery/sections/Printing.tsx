/*
 * Offers the printing hooks and the report print dialog as buttons. The first group works on the
 * bill that is open in the store, while the second needs no bill: it prints a fixed report and
 * opens the cash drawers. The hooks do the work, and the component only passes them the bill id
 * and reflects their state in its buttons.
 */
import { useState } from 'react';
import { Button } from '@/components/buttons';
import { PrintRequestModal, usePreSettlementBill } from '@/components/printing';
import { useAppSelector } from '@/core/store';
import { useEthernetPrinter } from '@/printing/hooks/useEthernetPrinter';
import { useKitchenPrinting } from '@/printing/hooks/useKitchenPrinting';
import { useQrSlip } from '@/printing/hooks/useQrSlip';
import type { PrintReportRow } from '@/printing/rules/documents/reportSlip';
import { Specimen } from '../Specimen';

/**
 * Covers three shapes of row: a heading alone, a title whose info is words, and a heading with
 * title, quantity and amount together. isWords is set only where info is not a figure.
 */
const REPORT: PrintReportRow[] = [
  { subject: 'Session' },
  { title: 'Opened by', info: 'Nur Aisha binti Rahman', isWords: true },
  { subject: 'Sales', title: 'Total sales', qty: 12, info: 'MYR 1,234,567.89' },
];

/** These print for real, on the terminal's saved printers. */
export function Printing() {
  // Follows the store, so the button for the kitchen dockets is disabled whenever there is no open
  // bill.
  const billId = useAppSelector((state) => state.openTrans.transactionId);
  // The hook returns its modal as an element, which has to stay rendered below for the modal to
  // appear at all.
  const { printPreSettlementBill, preSettlementModal } = usePreSettlementBill();
  const { reprintKitchenDocket } = useKitchenPrinting();
  const { printQrSlip, isPrinting } = useQrSlip();
  // Called through an arrow in its button, so that the click event is not passed on as an
  // argument.
  const { openCashDrawers } = useEthernetPrinter();
  // The setter itself goes to the modal, which can thereby withdraw the request; the button here
  // only ever raises it.
  const [wantsReport, setWantsReport] = useState(false);

  return (
    <>
      <Specimen title="Of the open bill: usePreSettlementBill, useKitchenPrinting and useQrSlip">
        <Button icon="Printer" onClick={printPreSettlementBill}>
          Pre-settlement bill
        </Button>
        <Button icon="Printer" disabled={!billId} onClick={() => reprintKitchenDocket(billId)}>
          Kitchen dockets again
        </Button>
        <Button icon="QrCode" disabled={isPrinting} onClick={() => printQrSlip('https://kelvora.example/menu', billId)}>
          QR slip
        </Button>
        {preSettlementModal}
      </Specimen>
      <Specimen title="PrintRequestModal and openCashDrawers">
        <Button icon="Printer" onClick={() => setWantsReport(true)}>
          Report slip
        </Button>
        <Button variant="tinted" onClick={() => openCashDrawers()}>
          Open the drawers
        </Button>
        <PrintRequestModal
          hasPrintRequest={wantsReport}
          setHasPrintRequest={setWantsReport}
          type="Live Till Summary"
          printData={REPORT}
          printType="Reprint"
          hasReprintButton
        />
      </Specimen>
    </>
  );
}
