/*
 * Renders a dialog with one date per person and sends all of them in a single call. The field
 * names are built from the user ids, and the starting values, the fields and `save` must build
 * them alike.
 */
import type { PayrollWarnings } from '../../../main/services/hr/pay/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { DateField, FormDialog, useForm } from '../../kit/index.ts';

type Props = {
  people: PayrollWarnings['new_pay' | 'new_pay_from'];
  /** The first day of the period. */
  from: string;
  onSaved: () => void;
  onClose: () => void;
};

/** Asks from which day each new pay counts. */
export function NewPayDialog({ people, from, onSaved, onClose }: Props) {
  const { t } = useT();
  const form = useForm({
    // A person who comes with a day starts from it, the others from the first day of the period:
    // user 7 without one gets `day7` set to `from`.
    initial: (): Record<string, string> =>
      Object.fromEntries(
        people.map(({ user_id, ...said }) => [`day${user_id}`, 'day' in said ? said.day : from]),
      ),
    save: (days) =>
      call('payroll.setNewPayStart', {
        from,
        people: people.map(({ user_id }) => ({ user_id, day: days[`day${user_id}`] ?? from })),
      }),
    onSaved,
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('hr.payroll.new_pay_from')}
      description={t('hr.payroll.new_pay_paid')}
    >
      {people.map(({ user_id, full_name }) => (
        <DateField key={user_id} {...form.field(`day${user_id}`)} label={full_name} min={from} required />
      ))}
    </FormDialog>
  );
}
