/*
 * Shows the e-invoice chips for a fixed set of statuses, then a row of invoice actions for each of
 * the latest bills in the local database. The rows share one preview and one e-invoice modal,
 * mounted once below them and told which bill to show when a button is pressed.
 */
import { useRef, useState } from 'react';
import { Button } from '@/components/buttons';
import {
  BillEinvoiceChip,
  EinvoiceModal,
  EinvoiceStatusChip,
  InvoicePreviewModal,
  type InvoicePreviewModalHandle,
} from '@/components/invoice';
import { useQuery } from '@/core/database';
import { Specimen } from '../Specimen';

/**
 * The position picks the document type: even ones are individual and odd ones consolidated, so
 * 'valid' is individual and 'submitted' consolidated.
 */
const STATUSES = ['valid', 'submitted', 'invalid', 'cancelled', 'archived'];
/**
 * Appended after the queried bills, so there is a row to press even when the query yields none.
 */
const MISSING_BILL = { id: 'missing', receiptNo: 'Missing bill', status: 'not on this terminal' };

export function Invoices() {
  const preview = useRef<InvoicePreviewModalHandle>(null);
  // Closing resets only isOpen and keeps the id, so the modal does not lose its bill while it goes
  // away.
  const [einvoice, setEinvoice] = useState({ transactionId: '', isOpen: false });
  // Sorted by end time with the latest first, then cut to four at most.
  const bills = useQuery((db) =>
    db.query('TransactionV2').sort('endDatetime', 'desc').slice(0, 4).select(['receiptNo', 'status']),
  );
  return (
    <>
      <Specimen title="EinvoiceStatusChip">
        {STATUSES.map((status, index) => (
          <EinvoiceStatusChip
            key={status}
            state={{ document: { status, type: index % 2 ? 'consolidated' : 'individual' } }}
          />
        ))}
      </Specimen>
      {[...bills, MISSING_BILL].map(({ id, receiptNo, status }) => (
        <Specimen key={id} title={`${receiptNo}, ${status}`}>
          <Button onClick={() => preview.current?.show({ id })}>InvoicePreviewModal</Button>
          <Button onClick={() => setEinvoice({ transactionId: id, isOpen: true })}>EinvoiceModal</Button>
          <BillEinvoiceChip transactionId={id} />
        </Specimen>
      ))}
      <InvoicePreviewModal ref={preview} />
      <EinvoiceModal {...einvoice} onClose={() => setEinvoice({ ...einvoice, isOpen: false })} />
    </>
  );
}
