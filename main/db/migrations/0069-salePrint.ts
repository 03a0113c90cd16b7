import type { Migration } from '../migrate.ts';
import { addPermissions, grantToHolders } from './permissions.ts';

/** Printing at the till is told apart from printing past receipts. */
export const salePrint: Migration = {
  id: 69,
  name: 'sale_print',
  up(db) {
    addPermissions(db, 'Sales', { 'sale.print': 'Print receipts at the till' });
    db.exec(`UPDATE permissions SET description = 'Reprint past receipts' WHERE code = 'sale.reprint'`);
    for (const held of ['pos.use', 'sale.create', 'sale.reprint', '*'])
      grantToHolders(db, [held], 'sale.print');
  },
};
