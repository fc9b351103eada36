/*
 * Matches the ids kept in the store against the outlets and terminals in the database, and offers
 * the functions that change the choice. An id that fits no entry has a replacement chosen, which
 * comes back through the store.
 */
import { useLayoutEffect } from 'react';
import { useQuery } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { chooseMissing, chooseOutlet, choosePos, outletChoices, posChoices } from '../operations/workplace';

/** The outlets and terminals to choose from, and the chosen ones. A list that has any entry always has a choice. */
export function useWorkplace() {
  const terminal = useTerminal();
  const outlets = useQuery(outletChoices);
  const terminals = useQuery(posChoices);
  const outletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  const posId = useAppSelector((state) => state.generalSetting.isSelected_POSID);
  const outlet = outlets.find(({ id }) => id === outletId);
  const pos = terminals.find(({ POSID }) => POSID === posId);
  // An empty list lacks nothing, since there is no entry that could be chosen.
  const lacksOutlet = !outlet && outlets.length > 0;
  const lacksPos = !pos && terminals.length > 0;

  // A layout effect runs before the browser paints, so the missing choice is made before the user
  // would see the list without one.
  useLayoutEffect(() => {
    if (lacksOutlet || lacksPos) chooseMissing(terminal);
  }, [terminal, lacksOutlet, lacksPos]);

  return {
    outlets,
    terminals,
    outlet,
    pos,
    chooseOutlet: (id: string) => chooseOutlet(terminal, id),
    choosePos: (id: string) => choosePos(terminal, id),
  };
}

export type Workplace = ReturnType<typeof useWorkplace>;
