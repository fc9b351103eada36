import { useCount } from '@/core/database';
import { tillSessionsOf } from '../operations/openSession';
import { useTillContext } from './useTillContext';

/** `locked`: the outlet keeps a till, and that of this POS is not open. */
export function useTillLock() {
  const context = useTillContext();
  const openSessions = useCount((db) => tillSessionsOf(db, context, 'open'));
  return { enabled: context.enabled, locked: context.enabled && openSessions === 0, context };
}
