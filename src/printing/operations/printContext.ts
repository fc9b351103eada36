/*
 * Reads from the terminal's store and database what printing code needs: the context that
 * documents are worded with, the selected till's details and the saved printers. Nothing is cached
 * here, so a change of settings shows in the next call.
 */
import type { PosDetailsV2 } from '@/core/database';
import { posDetailsOf } from '@/core/database';
import type { SavedPrinter } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { parseTableWording } from '@/tables/rules/parseTableWording';
import type { PrintContext } from '../rules/documents/parts';
import { drawRows } from './drawRows';

/** What printing needs of a terminal. The back end is not part of it. */
export type Printing = Pick<Terminal, 'db' | 'store' | 'now'>;

const speechOf = (language: string) => ({ language, t: i18n.getFixedT(language) });

/**
 * The paper's language follows the chosen setting, while `screen` follows the language the app
 * shows now, so the two can differ. The clock is read once, which gives everything printed from
 * one context the same time.
 */
export function readPrintContext(
  terminal: Printing,
  languageSetting: 'printingLanguage' | 'kpPrintingLanguage' = 'printingLanguage',
): PrintContext {
  const { generalSetting, displaySettings, userAuth } = terminal.store.getState();
  return {
    ...speechOf(generalSetting[languageSetting]),
    screen: speechOf(i18n.language),
    wording: parseTableWording(displaySettings.activeTableWording),
    posId: generalSetting.isSelected_POSID,
    userName: userAuth.userName,
    now: terminal.now(),
    drawRows,
  };
}

/**
 * Undefined when no row has the selected id, so callers must allow for that.
 */
export function selectedPos({ db, store }: Printing): PosDetailsV2 | undefined {
  return posDetailsOf(db, store.getState().generalSetting.isSelected_POSID).all()[0];
}

export function savedPrinters({ store }: Pick<Printing, 'store'>): readonly SavedPrinter[] {
  return store.getState().savedPrinterSlice.printers;
}
