import { setImmediate } from 'node:timers/promises';

import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError, invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { saveCustomer } from './customers.ts';
import type { CustomerImport } from './records.ts';

type ImportRow = ChannelData<'customers.import'>['rows'][number];

const ROWS_PER_COMMIT = 50;
const LONGEST = { name: 200, phone: 40, email: 160, address: 500 } as const;

/** Every row becomes a new customer or an error; the till goes on selling between two slices. */
export async function importCustomers(
  ctx: ServiceContext,
  { rows }: ChannelData<'customers.import'>,
): Promise<CustomerImport> {
  const result: CustomerImport = { imported: 0, errors: [] };
  for (let start = 0; start < rows.length; start += ROWS_PER_COMMIT) {
    if (start > 0) await setImmediate();
    ctx.db.transaction(() => {
      for (const [index, row] of rows.slice(start, start + ROWS_PER_COMMIT).entries()) {
        try {
          importRow(ctx, row);
          result.imported += 1;
        } catch (error) {
          if (!(error instanceof AppError)) throw error;
          // Row 1 of a sheet holds the headings.
          result.errors.push({
            row: start + index + 2,
            message: error.message,
            key: error.key,
            params: error.params,
          });
        }
      }
    });
  }
  return result;
}

function importRow(ctx: ServiceContext, row: ImportRow): void {
  for (const field of ['name', 'phone', 'email', 'address'] as const) {
    if ((row[field]?.trim().length ?? 0) > LONGEST[field]) {
      throw invalid(msg('errors.customers.import_value_too_long', { field, max: LONGEST[field] }));
    }
  }
  saveCustomer(ctx, { ...row, name: row.name ?? '' });
}
