import { type ActiveOperator, resolveActiveOperator } from '@/core/database';
import type { Terminal } from '@/core/terminal';

/** Who is acting and with which rights, for an operation. Screens use `useActiveOperator`. */
export function readActiveOperator({ db, store }: Pick<Terminal, 'db' | 'store'>): ActiveOperator {
  const { generalSetting, userAuth } = store.getState();
  return resolveActiveOperator({
    outlets: db.query('OutletV2').all(),
    operators: db.query('OperatorV2').sort('operatorNo').all(),
    selectedOutletId: generalSetting.selectedOutlet_id,
    session: userAuth,
  });
}
