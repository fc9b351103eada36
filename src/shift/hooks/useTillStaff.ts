import { useCount } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import type { TillStaff } from '../rules/tillStaff';

export function useTillStaff(): TillStaff {
  const { operatorInUse, isOperatorEnabledForOutlet } = useActiveOperator();
  const hasOperators = useCount((db) => db.query('OperatorV2')) > 0;
  const cashier = { name: useAppSelector((state) => state.userAuth.userName) };
  if (!hasOperators) return { signedIn: cashier, standingManager: cashier };
  if (!isOperatorEnabledForOutlet || !operatorInUse) return {};
  return { signedIn: { id: operatorInUse.id, name: operatorInUse.operatorName } };
}
