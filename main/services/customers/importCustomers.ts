/*
 * Imports customers from rows of cells: each row has the lengths of its texts checked and then
 * goes through saveCustomer.
 */
import type { ServiceContext } from '../../context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { assertCellTexts, importRows } from '../../platform/importRows.ts';
import type { RowImport } from '../../platform/records.ts';
import { saveCustomer } from './customers.ts';

const LONGEST = { name: 200, phone: 40, email: 160, address: 500 };

/** Every row becomes a new customer or an error. */
export function importCustomers(
  ctx: ServiceContext,
  { rows }: ChannelData<'customers.import'>,
): Promise<RowImport> {
  return importRows(ctx, rows, (row) => {
    assertCellTexts(row, LONGEST);
    // A missing name is passed on as an empty string, so saveCustomer gets text in either case.
    saveCustomer(ctx, { ...row, name: row.name ?? '' });
  });
}
