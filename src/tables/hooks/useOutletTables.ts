/*
 * Gives screens the tables, active sections and open bills of the selected outlet, and the table
 * layout of the selected POS. The selection comes from the store and goes into each database
 * query, so choosing another outlet or POS changes what is read.
 */
import { useMemo } from 'react';
import { resolveTableLayoutType, tableModeOf, useQuery } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { billsByTable } from '../rules/tableGrid';

const useOutletId = () => useAppSelector((state) => state.generalSetting.selectedOutlet_id);

export function useOutletTables() {
  const outletId = useOutletId();
  return useQuery((db) => db.query('TableV2').where('outletId == $0', outletId));
}

export function useOutletSections() {
  const outletId = useOutletId();
  return useQuery((db) =>
    db.query('TableSectionV2').where('outletId == $0 AND isActive == true', outletId).sort('sortOrder'),
  );
}

/** The outlet's open bills, all of them and by table. Of several on one table `openTrans` opens the first. */
export function useHeldBills() {
  const outletId = useOutletId();
  const isTesting = useAppSelector((state) => state.generalSetting.isEnabled_testingMode);
  const openBills = useQuery((db) => {
    const bills = db.query('TransactionV2').where("outletId == $0 AND status == 'Unpaid'", outletId);
    return (isTesting ? bills : bills.where('isTest != true')).sort('startDatetime').sort('id');
  });
  // The bills are grouped again only when the query returns another result; until then callers get
  // the same object.
  return useMemo(() => ({ openBills, held: billsByTable(openBills) }), [openBills]);
}

/** How the selected POS lists and numbers its tables. */
export function useTableLayout() {
  const posId = useAppSelector((state) => state.generalSetting.isSelected_POSID);
  const [pos] = useQuery((db) => tableModeOf(db, posId));
  // With no matching POS `pos` is undefined, and so is the numbering type.
  return { layoutType: resolveTableLayoutType(pos), numberingType: pos?.TblType };
}
