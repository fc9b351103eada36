import type { Accounts } from '../backend/accounts';
import { registerCompany } from '../backend/companies';
import type { Records } from '../backend/records';
import type { Company } from '../controls';
import { demoId } from './ids';

export const DEMO: Company = {
  email: 'demo@kelvora.example',
  password: 'lantern-demo',
  userId: demoId('user', 'owner'),
  schema: 'lantern_and_lime',
  companyId: demoId('company', 'Lantern & Lime'),
  outletId: demoId('outlet', 'Bangsar'),
  posId: 'POS1',
};

export function seedDemo(records: Records, accounts: Accounts): void {
  accounts.addUser(DEMO.email, DEMO.password, { id: DEMO.userId });
  registerCompany(records, DEMO.userId, { id: DEMO.companyId, company_schema: DEMO.schema, title: 'Lantern & Lime' });
  records.add('outlets', { id: DEMO.outletId, name: 'Bangsar' });
  records.add('pos_details', { pos_id: DEMO.posId, pos_title: 'Front Counter' });
}
