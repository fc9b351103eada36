/*
 * Tells who may act at the till, for the flows that open, close or move cash, and follows changes
 * to the operators, the outlet and the login.
 */
import { useMemo } from 'react';
import { useQuery } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import { tillStaffOf } from '../operations/tillPeople';
import type { TillStaff } from '../rules/tillStaff';

export function useTillStaff(): TillStaff {
  const { operatorInUse, isOperatorEnabledForOutlet } = useActiveOperator();
  const operators = useQuery((db) => db.query('OperatorV2'));
  const outletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  const name = useAppSelector((state) => state.userAuth.userName);
  return useMemo(() => {
    // Where the outlet does not use operators, one that is still set is ignored and the cashier's
    // name has to do.
    const loggedIn = isOperatorEnabledForOutlet ? operatorInUse : undefined;
    // The cashier object is built inside the memo, so that the result keeps its identity until the
    // name itself changes.
    return tillStaffOf({ operators, outletId, operatorInUse: loggedIn, cashier: { name } });
  }, [operators, outletId, operatorInUse, isOperatorEnabledForOutlet, name]);
}
