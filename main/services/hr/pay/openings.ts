import type { ServiceContext } from '../../../context.ts';
import { insertRow, updateRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { requirePerson } from '../input.ts';

const FIGURES = ['gross', 'tax', 'pension_employee', 'pension_employer', 'housing_fund', 'net'] as const;

/** What a person was paid in a tax year before the first run made here. A second save by hand replaces all the figures. */
export function saveOpening(
  ctx: ServiceContext,
  input: ChannelData<'hr.saveOpening'> & { source?: 'manual' | 'import' },
): number {
  requireUser(ctx);
  const { user_id, tax_year } = input;
  return ctx.db.transaction(() => {
    requirePerson(ctx, user_id);
    const stored = ctx.db
      .prepare<Tables['payroll_openings']>(
        'SELECT * FROM payroll_openings WHERE user_id = ? AND tax_year = ? AND deleted_at IS NULL',
      )
      .get(user_id, tax_year);
    // A file has three of the figures at most, and leaves the others as they are.
    const known = input.source === 'import' ? stored : undefined;
    const figure = (column: (typeof FIGURES)[number]) => input[column] ?? known?.[column] ?? 0;
    const figures = {
      ...Object.fromEntries(FIGURES.map((column) => [column, figure(column)])),
      source: input.source ?? 'manual',
    };
    if (stored) updateRow(ctx, 'payroll_openings', stored.id, figures);
    const id = stored?.id ?? insertRow(ctx, 'payroll_openings', { user_id, tax_year, ...figures });
    audit(ctx, 'payroll.opening_saved', 'user', user_id, null, { tax_year });
    return id;
  });
}
