export const EINVOICE_PENDING_STATUSES: readonly string[] = [
  'waiting_for_sale',
  'needs_attention',
  'queued',
  'submitting',
  'submitted',
];

/** One bill, as the e-invoice service reports it. */
export interface EinvoiceState {
  document?: { status?: string | null; type?: string | null } | null;
  request?: { status?: string | null } | null;
}

/** "pending", "invalid" or the document's own word; null when there is nothing to show. */
export function summariseEinvoiceStatus(state: EinvoiceState | null | undefined): string | null {
  const ofDocument = state?.document?.status;
  if (ofDocument)
    return ofDocument === 'cancelling' || EINVOICE_PENDING_STATUSES.includes(ofDocument) ? 'pending' : ofDocument;

  const ofRequest = state?.request?.status ?? '';
  if (ofRequest === 'invalid') return 'invalid';
  return EINVOICE_PENDING_STATUSES.includes(ofRequest) ? 'pending' : null;
}

/** A refusal by the e-invoice service; 401 also when the terminal is not signed in. */
export class EinvoiceApiError extends Error {
  override readonly name = 'EinvoiceApiError';

  constructor(
    readonly status: number,
    readonly code = `http_${status}`,
  ) {
    super(code);
  }
}
