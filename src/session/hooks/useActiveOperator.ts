import { useMemo } from 'react';
import { type ActiveOperator, resolveActiveOperator, useQuery } from '@/core/database';
import { useAppSelector } from '@/core/store';

/** Who is acting and with which rights, live. The one way for screens to learn it. */
export function useActiveOperator(): ActiveOperator {
  const selectedOutletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  const session = useAppSelector((state) => state.userAuth);
  const outlets = useQuery((db) => db.query('OutletV2').where('id == $0', selectedOutletId));
  const operators = useQuery((db) => db.query('OperatorV2').sort('operatorNo'));
  return useMemo(
    () => resolveActiveOperator({ outlets, operators, selectedOutletId, session }),
    [outlets, operators, selectedOutletId, session],
  );
}
