/*
 * Table of leave types whose yearly days, carry-over cap and active switch are edited in place,
 * each change being saved on its own. A row below adds a type, and a button in the card's header
 * carries leave over after a question. In-place edits and additions share leave.saveType: a row
 * sends its complete record with one value changed, while the add row sends a new record without
 * an id.
 */
import type { LeaveType } from '../../../../main/services/hr/leave/records.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import {
  Button,
  Loaded,
  NumberField,
  singlePress,
  Table,
  TextField,
  TitledCard,
  Toggle,
  ToggleField,
  useAttempt,
  useForm,
  useToast,
} from '../../../kit/index.ts';
import { AddRow } from '../AddRow.tsx';
import { FigureInput } from '../FigureInput.tsx';
import { LeaveTypeName } from '../leave/LeaveTypeName.tsx';

export function LeaveTypes() {
  const { t } = useT();
  // Inactive types are asked for too; otherwise a type would vanish from the table once switched
  // off, and its switch could not be used to bring it back.
  const query = useQuery('leave.types', { include_inactive: true });
  return (
    <TitledCard title={t('hr.setup.leave_types')} action={<CarryOver />}>
      <Loaded query={query}>
        {(types) => (
          <Table aria-label={t('hr.setup.leave_types')}>
            <thead>
              <tr>
                <th>{t('hr.leave.type')}</th>
                <th>{t('hr.setup.days_per_year')}</th>
                <th>{t('hr.setup.carry_over')}</th>
                <th>{t('hr.setup.paid')}</th>
                <th>{t('hr.setup.active')}</th>
              </tr>
            </thead>
            <tbody>
              {types.map((type) => (
                <TypeRow key={type.id} type={type} />
              ))}
            </tbody>
          </Table>
        )}
      </Loaded>
      <AddType />
    </TitledCard>
  );
}

function CarryOver() {
  const { t } = useT();
  const toast = useToast();
  const { attempt, busy } = useAttempt();
  const title = t('hr.setup.carry_leave_over');
  // The success message needs the count from the reply, so it is pushed here after the call. If
  // the call fails, the await throws, no success message appears, and attempt is left to report
  // the failure.
  async function carryOver() {
    const { carried } = await call('leave.carryOver', {});
    toast.push({ title: t('hr.setup.leave_carried_over', { count: carried }), level: 'success' });
  }
  // The constant assertion keeps the tone as the literal 'primary' instead of widening it to
  // string.
  const ask = {
    title,
    message: t('hr.setup.carry_over_question'),
    confirmLabel: title,
    tone: 'primary',
  } as const;
  return (
    <Button
      type="button"
      loading={busy}
      onClick={singlePress(() => attempt(carryOver, { ask, failed: t('common.state.did_not_work') }))}
    >
      {title}
    </Button>
  );
}

function TypeRow({ type }: { type: LeaveType }) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const { name, days_per_year, carry_over_cap } = type;
  // The flags are turned into real booleans before they are shown or sent back, so a stored 1
  // becomes true and 0 becomes false. This copy is the base for each save.
  const stored = {
    ...type,
    paid: Boolean(type.paid),
    requires_approval: Boolean(type.requires_approval),
    allow_negative: Boolean(type.allow_negative),
    is_active: Boolean(type.is_active),
  };
  // Sends the full record with the change laid over it, so the change must come last. Switching a
  // type off passes { is_active: false } and leaves the days, the cap and the other flags as they
  // were stored. An absent carry-over cap is shown as 0 in the row, but stays null in the record
  // until that figure is itself saved.
  const save = (change: Partial<typeof stored>) =>
    attempt(() => call('leave.saveType', { ...stored, ...change }), {
      failed: t('common.toast.could_not_save'),
    });

  return (
    <tr>
      <td>
        <LeaveTypeName name={name} colour={type.colour} />
      </td>
      <td data-sort-value={days_per_year}>
        <FigureInput
          aria-label={`${t('hr.setup.days_per_year')}: ${name}`}
          stored={days_per_year}
          max={366}
          save={(days) => save({ days_per_year: days })}
        />
      </td>
      <td data-sort-value={carry_over_cap ?? 0}>
        <FigureInput
          aria-label={`${t('hr.setup.carry_over')}: ${name}`}
          stored={carry_over_cap ?? 0}
          max={366}
          save={(days) => save({ carry_over_cap: days })}
        />
      </td>
      <td>{t(stored.paid ? 'hr.common.yes' : 'hr.common.no')}</td>
      <td data-sort-value={type.is_active}>
        <Toggle
          className="hr-bare-toggle"
          label={<span className="visually-hidden">{`${t('hr.setup.active')}: ${name}`}</span>}
          checked={stored.is_active}
          disabled={busy}
          onChange={(is_active) => save({ is_active })}
        />
      </td>
    </tr>
  );
}

function AddType() {
  const { t } = useT();
  // The two day counts are text while they are typed. A new type starts as paid, with 20 days a
  // year and an empty carry-over.
  const form = useForm({
    initial: { name: '', days_per_year: '20', carry_over_cap: '', paid: true },
    // Takes the two typed figures out of the rest so they can be sent as numbers. Number("") is 0,
    // so a carry-over left empty is sent as a cap of 0, and "5" is sent as 5. Approval has no
    // field here, so each type added this way requires it.
    save: ({ days_per_year, carry_over_cap, ...values }) =>
      call('leave.saveType', {
        ...values,
        days_per_year: Number(days_per_year),
        carry_over_cap: Number(carry_over_cap),
        requires_approval: true,
      }),
    onSaved: (): void => form.reset(),
  });
  // Just the name decides whether saving is offered; the figures may be empty.
  const named = form.values.name.trim() !== '';
  return (
    <AddRow form={form} canSave={named}>
      <TextField {...form.field('name')} label={t('hr.setup.leave_type_name')} maxLength={120} />
      <NumberField {...form.field('days_per_year')} label={t('hr.setup.days_per_year')} min={0} max={366} />
      <NumberField {...form.field('carry_over_cap')} label={t('hr.setup.carry_over')} min={0} max={366} />
      <ToggleField {...form.field('paid')} label={t('hr.setup.paid')} />
    </AddRow>
  );
}
