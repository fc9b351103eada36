import type { TillPerson } from '@/till/rules/tillContext';

/** Who is known without a PIN. */
export interface TillStaff {
  signedIn?: TillPerson;
  /** Approves without being asked: the generic cashier of a company that has no operator, and so no PIN. */
  standingManager?: TillPerson;
}
