import { useQuery } from '@/core/database';

/** Whether the company's kitchen display switch is on; it is off until the company is known. */
export function useKdsAvailability(): { available: boolean; switchOn: boolean } {
  const [company] = useQuery((db) => db.query('Company').slice(0, 1).select(['is_enabled_kds']));
  const isOn = company?.is_enabled_kds === true;
  return { available: isOn, switchOn: isOn };
}
