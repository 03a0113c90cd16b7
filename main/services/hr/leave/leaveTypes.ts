/*
 * Lists the types of leave and saves them. A save first turns the input into a full set of column
 * values, with flags as 0 or 1, and then checks and writes them in one transaction. Types are told
 * apart by their code, which is made from the name when none is given.
 */
import { toHalfDays } from '../../../../shared/hr/leave.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { codeFrom } from '../input.ts';
import type { LeaveType } from './records.ts';

export function listTypes(
  ctx: ServiceContext,
  { include_inactive = false }: ChannelData<'leave.types'> = {},
): LeaveType[] {
  // The flag is bound as 0 or 1: with 1 the condition holds for every type, with 0 only active
  // ones are left.
  return ctx.db
    .prepare<LeaveType>(
      'SELECT * FROM leave_types WHERE deleted_at IS NULL AND (is_active = 1 OR ?) ORDER BY id',
    )
    .all(Number(include_inactive));
}

/** Replaces the whole record: a field that is left out takes its default. */
export function saveType(ctx: ServiceContext, input: ChannelData<'leave.saveType'>): number {
  requireUser(ctx);
  const { name } = input;
  if (!name) throw invalid(msg('errors.leave.name_the_type'), { field: 'name' });
  // Paid, needing approval and active are on unless the input says false; a negative balance is
  // off unless it says true.
  const values = {
    code: codeFrom(input.code || name, 'leave'),
    name,
    days_per_year: toHalfDays(input.days_per_year),
    paid: Number(input.paid !== false),
    carry_over_cap: input.carry_over_cap ?? null,
    requires_approval: Number(input.requires_approval !== false),
    allow_negative: Number(input.allow_negative === true),
    colour: input.colour || null,
    is_active: Number(input.is_active !== false),
  };
  return ctx.db.transaction(() => {
    if (input.id) requireRow(ctx, 'leave_types', input.id, msg('errors.missing.leave_type'));
    // A new type has no id to leave out. IS NOT still holds against NULL, where <> would match no
    // row and let a duplicate code through.
    const taken = ctx.db
      .prepare('SELECT 1 FROM leave_types WHERE code = ? AND id IS NOT ? AND deleted_at IS NULL')
      .get(values.code, input.id);
    if (taken) throw invalid(msg('errors.leave.type_exists', { name }), { field: 'name' });
    if (input.id) updateRow(ctx, 'leave_types', input.id, values);
    const id = input.id ?? insertRow(ctx, 'leave_types', values);
    audit(ctx, 'leave.type_saved', 'leave_type', id, null, values);
    return id;
  });
}
