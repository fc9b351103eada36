import type { Database } from '@/core/database';
import type { RootState } from '@/core/store';
import type { Terminal } from '@/core/terminal';

export const userKeyOf = ({ outletAuth }: RootState) => (outletAuth.outletToken || outletAuth.userId).trim();

export const storedCompanySchemas = (db: Database) => db.query('Company').select(['company_schema']).slice(0, 1);

/** The back-end schema of the signed-in company: from the sign-in, else the stored company, else the back end. */
export async function resolveCompanySchema(terminal: Pick<Terminal, 'db' | 'store' | 'backend'>): Promise<string> {
  const state = terminal.store.getState();
  const { schemas } = terminal.backend;
  const userKey = userKeyOf(state);
  const schema =
    state.outletAuth.companySchema.trim() || storedCompanySchemas(terminal.db).first()?.company_schema.trim();
  if (!schema) return schemas.resolveCompanySchemaForUser(userKey);
  if (userKey) schemas.known.set(userKey, schema);
  return schema;
}
