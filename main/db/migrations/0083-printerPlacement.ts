import type { Migration } from '../migrate.ts';
import { addMissingColumns } from './syncColumns.ts';

/** Where on the roll a printer prints; empty is centred, as wide as the document. */
export const printerPlacement: Migration = {
  id: 83,
  name: 'printer_placement',
  up(db) {
    addMissingColumns(db, 'printer_profiles', { print_left_mm: 'REAL', print_width_mm: 'REAL' });
  },
};
