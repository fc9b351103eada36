/*
 * Prepares a back end for a terminal folder that already holds years of sales, so that a whole
 * start can be measured against it. The catalogue, tables and members are copied from the
 * terminal's own database to the back end. Then the terminal signs in, pulls the members, pushes
 * its recent sales and pulls them back. Afterwards both sides hold the same records, and a later
 * start has little to change. The terminal and its shell are closed at the end, and the folder
 * keeps the result.
 */
import { createInProcessShell } from '@app/inProcessShell';
import type { Company, Standins } from '@standins/index';
import { settingsFor, signIn } from '@tests/support/terminal';
import type { Database } from '@/core/database';
import { EMPTY_BUILD_CONFIG } from '@/core/desktop/shellInterface';
import { openTerminal } from '@/core/openTerminal';
import { ENABLE_HEADCOUNT_SELECTION, LOGIN_USER, SET_SAVED_PRINTERS } from '@/core/store';
import { syncTransactionsSupa, syncTransItemsSupa } from '@/sync/operations/bills/billPull';
import { syncMembershipSupa } from '@/sync/operations/members/memberPull';
import { pushUnsyncedDataSupabase } from '@/sync/operations/runs/fullPush';
import { normaliseItemRow } from '@/sync/rules/itemRows';
import { OUTLET_ID } from '../busyTerminal';
import { markRecentSalesUnsent } from './unsentSales';

const TABLES = 40;
/** As far as a start's pull looks back. The stand-in has no indexes, and could not serve three years. */
const DAYS_IN_BACK_END = 3;

/**
 * Copies categories and items to the back end under its own column names, then writes the items
 * back to the terminal in the form a pull gives them.
 */
function seedCatalogue(world: Standins, company: Company, db: Database): void {
  const categories = db.query('CategoryV2').all();
  world.seed(
    company,
    'categories',
    categories.map(({ id, titleName, categoryNo }) => ({ id, name: titleName, category_no: categoryNo })),
  );
  // Sorted by id, so the order of the rows does not depend on how the database keeps them.
  const items = db.query('ItemV2').sort('id').all();
  const rows = world.seed(
    company,
    'items',
    items.map((item) => ({
      id: item.id,
      plu_no: item.pluNo,
      title_name: item.titleName,
      description: item.desc,
      price: item.price,
      category_id_int: item.categoryNo,
      box_color: item.boxColor,
      kpList: [...item.kpList],
      barcodes: [...item.barcodes],
    })),
  );
  // As yesterday's pull would have left them.
  db.write((tx) => {
    // Uses the rows as the back end returned them, and passes over any that normaliseItemRow turns
    // into no item.
    for (const { item } of rows.map(normaliseItemRow)) if (item) tx.upsert('ItemV2', { ...item, imageFingerprint: '' });
  });
}

function seedRestaurant(world: Standins, company: Company, db: Database): void {
  // Counts from 0 for the ids and from 1 for the numbers shown: table-0 is table 1, table-39 is
  // table 40.
  const numbers = Array.from({ length: TABLES }, (_, index) => index);
  world.seed(
    company,
    'tables',
    numbers.map((number) => ({ id: `table-${number}`, outlet_id: OUTLET_ID, table_number: `${number + 1}` })),
  );
  world.update(company, 'pos_details', {}, { tableNumber_auto: false, table_layout_type: 'normal_list' });
  world.seed(company, 'operators', [{ operatorNo: 1, operatorName: 'Aida', pin: '1111', isManager: true }]);
  world.seed(company, 'kp_assigns', [{ posId: company.posId, kpNo: 1, kpId: 'Kitchen', area: 'Kitchen' }]);
  world.seed(company, 'till_settings', [{ outlet_id: OUTLET_ID, enabled: true }]);
  const members = db.query('Membership').all();
  world.seed(
    company,
    'membership',
    members.map(({ name, phone, memberRegisteredAt }) => ({
      name,
      phone,
      memberRegisteredAt: memberRegisteredAt.toISOString(),
    })),
  );
}

/** Gives the three-year terminal in this folder a back end with its catalogue, members and last bills, and signs it in. */
export async function connectToBackEnd(world: Standins, folder: string): Promise<void> {
  const added = world.addCompany({ schema: 'busy', title: 'Busy', currency: 'SGD' });
  // The new company's outlet takes the id under which the terminal's records were made; with
  // another id they would belong to an outlet the back end does not have.
  world.update(added, 'outlets', {}, { id: OUTLET_ID });
  // The copy carries the same outlet id into the seeding and the sign-in.
  const company = { ...added, outletId: OUTLET_ID };

  // What a terminal says of its connection would stand among the figures.
  const { log } = console;
  // Log lines go out as errors until the end, where the kept function is put back.
  console.log = console.error;
  const shell = createInProcessShell({ folder });
  const terminal = await openTerminal({ ...shell, config: { ...EMPTY_BUILD_CONFIG, ...settingsFor(world) } });
  try {
    // The back end is filled before the sign-in, so that whatever the terminal asks for from then
    // on is there.
    seedCatalogue(world, company, terminal.db);
    seedRestaurant(world, company, terminal.db);
    await signIn(terminal, company);
    // The operator seeded above under the same name, so the terminal is left with someone logged
    // in.
    terminal.store.dispatch(LOGIN_USER({ userName: 'Aida', userToken: '1' }));
    terminal.store.dispatch(ENABLE_HEADCOUNT_SELECTION({ isEnabled_headcountSelection: false }));
    terminal.store.dispatch(SET_SAVED_PRINTERS(world.savedPrinters('Receipt', 'Kitchen')));
    await syncMembershipSupa(terminal);
    // Comes before the push, since it settles which sales the push has to send: those of the last
    // three days.
    markRecentSalesUnsent(terminal.db, DAYS_IN_BACK_END);
    await pushUnsyncedDataSupabase(terminal);
    // Made without a menu or tables, their first pull would change every one of them.
    await syncTransItemsSupa(terminal, { recentOnly: true });
    await syncTransactionsSupa(terminal, { recentOnly: true });
  } finally {
    // Runs also when a step above fails. The terminal is closed first, as it works on the shell
    // that is disposed of next.
    await terminal.close();
    await shell.dispose();
    console.log = log;
  }
}
