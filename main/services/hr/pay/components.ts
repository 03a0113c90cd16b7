/*
 * Keeps the list of pay components and the entries that give one to a person. An entry points to
 * its component by `component_id`, so its name, kind and way of calculation are read through a
 * join and a change to the component shows in its entries at once. Both saving functions check,
 * write and audit within one transaction, and return the id of the row. Entries that carry a
 * `payroll_run_id` belong to a run: they are neither listed, counted nor changed here.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../../context.ts';
import { freeUuid, identityUuid } from '../../../db/identities.ts';
import { uuidOf } from '../../../db/links.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { invalid, notFound, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { codeFrom, optionalDay, requirePerson } from '../input.ts';
import type { ComponentAssignment } from '../records.ts';
import type { PayComponent } from './records.ts';

const missing = () => msg('errors.missing.pay_component');

export function listComponents(
  ctx: ServiceContext,
  { include_inactive = false }: ChannelData<'payroll.components'> = {},
): PayComponent[] {
  // The bound number switches the filter: 0 leaves the active components, 1 makes the condition
  // true for inactive ones too. `people` counts entries whatever their dates.
  return ctx.db
    .prepare<PayComponent>(
      `SELECT id, code, name, kind, calc, default_value, taxable, pensionable, regular, is_active, sort_order,
         (SELECT COUNT(*) FROM employee_components WHERE component_id = c.id AND payroll_run_id IS NULL AND deleted_at IS NULL) AS people
       FROM pay_components c WHERE deleted_at IS NULL AND (is_active = 1 OR ?) ORDER BY sort_order, id`,
    )
    .all(Number(include_inactive));
}

/** Replaces the whole record. */
export function saveComponent(ctx: ServiceContext, input: ChannelData<'payroll.saveComponent'>): number {
  requireUser(ctx);
  const { name, kind } = input;
  if (!name) throw invalid(msg('errors.payroll.name_the_component'), { field: 'name' });
  // A flag that is left out gets its default, not its stored value. An earning without flags
  // becomes taxable 1, pensionable 0, regular 1; a deduction is stored as taxable 0 even if the
  // input says true.
  const values = {
    code: codeFrom(input.code || name, 'component'),
    name,
    kind,
    calc: input.calc ?? 'fixed',
    default_value: input.default_value ?? 0,
    taxable: Number(kind !== 'deduction' && input.taxable !== false),
    pensionable: Number(kind === 'earning' && input.pensionable === true),
    regular: Number(input.regular !== false),
    is_active: Number(input.is_active !== false),
  };
  return ctx.db.transaction(() => {
    if (input.id) requireRow(ctx, 'pay_components', input.id, missing());
    // `IS NOT` also holds against null, so a new component is compared with every row, and a
    // stored one with all but itself. The code of a deleted component may be used again.
    const taken = ctx.db
      .prepare('SELECT 1 FROM pay_components WHERE code = ? AND id IS NOT ? AND deleted_at IS NULL')
      .get(values.code, input.id);
    if (taken) throw invalid(msg('errors.payroll.component_exists', { name }), { field: 'name' });
    if (input.id) updateRow(ctx, 'pay_components', input.id, values);
    const id = input.id ?? insertRow(ctx, 'pay_components', values);
    audit(ctx, 'payroll.component_saved', 'pay_component', id, null, values);
    return id;
  });
}

/** Also those of components that have since been switched off or deleted. */
export function employeeComponents(ctx: ServiceContext, userId: number): ComponentAssignment[] {
  // `computePay` skips components that are inactive or deleted, so an entry listed here is not
  // necessarily paid.
  return ctx.db
    .prepare<ComponentAssignment>(
      `SELECT a.id, a.component_id, c.name, c.kind, c.calc, a.value, a.starts_on, a.ends_on, a.note
       FROM employee_components a JOIN pay_components c ON c.id = a.component_id
       WHERE a.user_id = ? AND a.payroll_run_id IS NULL AND a.deleted_at IS NULL ORDER BY c.sort_order, c.id, a.id`,
    )
    .all(userId);
}

export function setEmployeeComponent(
  ctx: ServiceContext,
  input: ChannelData<'payroll.setEmployeeComponent'>,
): number {
  requireUser(ctx);
  const { user_id, component_id, value } = input;
  return ctx.db.transaction(() => {
    const stored = input.id ? requireRow(ctx, 'employee_components', input.id, missing()) : null;
    // Somebody else's entry is answered like one that does not exist, and so is one that a run has
    // taken.
    if (stored && (stored.user_id !== user_id || stored.payroll_run_id)) throw notFound(missing());
    // Comes before the checks of person and component, which a removal therefore need not pass.
    // The row stays, because `componentsInForce` may ask what applied at an earlier moment.
    if (stored && input.remove) {
      updateRow(ctx, 'employee_components', stored.id, { deleted_at: now() });
      audit(ctx, 'payroll.component_removed', 'user', user_id);
      return stored.id;
    }

    requirePerson(ctx, user_id);
    const { calc } = requireRow(ctx, 'pay_components', component_id, missing());
    // The limit concerns percentages only: 10,000 itself passes, and a fixed amount is not limited
    // here.
    if (calc === 'percent_of_basic' && value > 10_000)
      throw invalid(msg('errors.payroll.percent_too_high'), { field: 'value' });
    const values = {
      user_id,
      component_id,
      value,
      starts_on: optionalDay(input.starts_on, 'starts_on'),
      ends_on: optionalDay(input.ends_on, 'ends_on'),
      note: input.note || null,
    };
    if (stored) updateRow(ctx, 'employee_components', stored.id, values);
    // Only a new entry gets a uuid. One whose start date is changed later keeps the uuid it was
    // given.
    const id = stored?.id ?? insertRow(ctx, 'employee_components', { ...values, uuid: uuidFor(ctx, values) });
    audit(ctx, 'payroll.component_set', 'user', user_id, null, { component_id });
    return id;
  });
}

/** The same on every computer, so that an allowance that two of them give to one person is paid once. */
function uuidFor(
  { db }: ServiceContext,
  { user_id, component_id, starts_on }: { user_id: number; component_id: number; starts_on: string | null },
): string {
  // Uuids stand in for the row ids, which are numbers of this database. The value is left out: two
  // computers that enter different amounts from the same day still arrive at the same identity.
  const identity = [uuidOf(db, 'users', user_id), uuidOf(db, 'pay_components', component_id), starts_on];
  return freeUuid(db, 'employee_components', identityUuid('component', identity));
}
