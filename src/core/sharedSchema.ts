/** The back-end schema of all accounts without a company of their own. Its rows carry their owner. */
export const SHARED_SCHEMA = 'app_public';

/** The company whose rows all its accounts can write; "" where each row belongs to an account. */
export const companyWithOwnTables = (companySchema: string, companyId: string) =>
  companySchema && companySchema !== SHARED_SCHEMA ? companyId : '';
