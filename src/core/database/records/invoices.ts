import { text } from '../schema/properties';
import { recordType } from '../schema/recordType';

/** Stands from the upload of a voided or refunded bill until the e-invoice service has heard of it. */
export const EinvoiceChangeNotice = recordType({
  key: 'transactionId',
  properties: {
    transactionId: text,
    companyKey: text,
  },
  unsent: {},
});
