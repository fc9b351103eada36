/*
 * Lets React components follow the online state and the company schema held by the terminal. The
 * schema comes both as the value known at render and as a callback that may have to ask for it.
 */
import { useCallback, useSyncExternalStore } from 'react';
import { useQuery } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { resolveCompanySchema, storedCompanySchemas, userKeyOf } from './companySchema';

export function useNetworkStatus(): { isOnline: boolean } {
  const { backend } = useTerminal();
  return { isOnline: useSyncExternalStore(backend.onOnlineChange, backend.isAppOnline) };
}

/**
 * `companySchema` is "" while none is known without asking the back end.
 * @public
 */
export function useCompanySchema(): { companySchema: string; resolveCompanySchema(): Promise<string> } {
  const terminal = useTerminal();
  // Trimmed inside the selector, a blank schema becomes "" and falls through to the next source.
  const signedInSchema = useAppSelector(({ outletAuth }) => outletAuth.companySchema.trim());
  const userKey = useAppSelector(userKeyOf);
  const [company] = useQuery(storedCompanySchemas);
  return {
    companySchema:
      signedInSchema || company?.company_schema.trim() || terminal.backend.schemas.known.get(userKey) || '',
    resolveCompanySchema: useCallback(() => resolveCompanySchema(terminal), [terminal]),
  };
}
