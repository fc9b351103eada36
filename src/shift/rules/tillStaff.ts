import type { TillPerson } from '@/till/rules/tillContext';

/** Who is known without a PIN. */
export interface TillStaff {
  signedIn?: TillPerson;
  /** Approves without being asked: the generic cashier, where no manager has a PIN that would be accepted. */
  standingManager?: TillPerson;
}
