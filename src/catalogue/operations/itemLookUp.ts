import type { DatabaseReader } from '@/core/database';

/** Among all items, also those of other outlets. A PLU number goes before a barcode. */
export function findItemIdByCode(db: DatabaseReader, code: string): string | undefined {
  const items = db.query('ItemV2');
  return code
    ? (items.where('pluNo == $0', code).keys()[0] ?? items.where('ANY barcodes == $0', code).keys()[0])
    : undefined;
}
