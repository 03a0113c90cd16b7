import type { ServiceContext } from '../../../context.ts';
import { insertRow, updateRow } from '../../../db/rows.ts';
import { requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { requirePerson } from '../input.ts';

/** What a person was paid in a tax year before the first run made here. A second save replaces all the figures. */
export function saveOpening(
  ctx: ServiceContext,
  input: ChannelData<'hr.saveOpening'> & { source?: 'manual' | 'import' },
): number {
  requireUser(ctx);
  const { user_id, tax_year } = input;
  const figures = {
    gross: input.gross ?? 0,
    tax: input.tax ?? 0,
    pension_employee: input.pension_employee ?? 0,
    pension_employer: input.pension_employer ?? 0,
    housing_fund: input.housing_fund ?? 0,
    net: input.net ?? 0,
    source: input.source ?? 'manual',
  };
  return ctx.db.transaction(() => {
    requirePerson(ctx, user_id);
    const stored = ctx.db
      .prepare<{ id: number }>(
        'SELECT id FROM payroll_openings WHERE user_id = ? AND tax_year = ? AND deleted_at IS NULL',
      )
      .get(user_id, tax_year);
    if (stored) updateRow(ctx, 'payroll_openings', stored.id, figures);
    const id = stored?.id ?? insertRow(ctx, 'payroll_openings', { user_id, tax_year, ...figures });
    audit(ctx, 'payroll.opening_saved', 'user', user_id, null, { tax_year });
    return id;
  });
}
