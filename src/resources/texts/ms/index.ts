/*
 * Merges the Malay texts into one catalogue. The spread is shallow, so a top-level group that
 * stood in two files would keep only the entries of the later one; each group therefore belongs in
 * a single file.
 */
import checkout from './checkout.json';
import common from './common.json';
import invoice from './invoice.json';
import kds from './kds.json';
import membership from './membership.json';
import onboarding from './onboarding.json';
import ordering from './ordering.json';
import printing from './printing.json';
import reports from './reports.json';
import settings from './settings.json';
import signIn from './signIn.json';
import till from './till.json';
import transactions from './transactions.json';

export const TRANSLATION_MS = {
  ...checkout,
  ...common,
  ...invoice,
  ...kds,
  ...membership,
  ...onboarding,
  ...ordering,
  ...printing,
  ...reports,
  ...settings,
  ...signIn,
  ...till,
  ...transactions,
};
