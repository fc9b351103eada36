import { useMemo } from 'react';
import { companyOf, useQuery } from '@/core/database';
import { withDevPaymentMethods } from '../operations/devPaymentMethods';

/** The methods on offer, live, and the currency that they must accept. */
export function usePaymentMethods() {
  const active = useQuery((db) => db.query('PaymentMethodV2').where('isActive == true'));
  const [company] = useQuery((db) => companyOf(db).select(['currency']));
  const methods = useMemo(() => withDevPaymentMethods(active), [active]);
  return { methods, companyCurrency: company?.currency ?? '' };
}
