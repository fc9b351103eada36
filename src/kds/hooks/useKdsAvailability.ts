import { useQuery } from '@/core/database';
import { companySwitch } from '../operations/place';

/** Whether the company's kitchen display switch is on; it is off until the company is known. */
export function useKdsAvailability(): { available: boolean; switchOn: boolean } {
  const [company] = useQuery(companySwitch);
  const isOn = company?.is_enabled_kds === true;
  return { available: isOn, switchOn: isOn };
}
