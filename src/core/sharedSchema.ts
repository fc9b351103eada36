/** The back-end schema of all accounts without a company of their own. Its rows carry their owner. */
export const SHARED_SCHEMA = 'app_public';
