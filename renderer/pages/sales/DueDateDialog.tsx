/*
 * Asks for a new due date for one sale and sends it with the sale's id; the field starts from the
 * present date, or empty where there is none, and an empty date can't be saved.
 */
import type { Sale } from '../../../main/services/sales/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { DateField, FormDialog, useForm } from '../../kit/index.ts';

export function DueDateDialog({ sale, onClose }: { sale: Sale; onClose: () => void }) {
  const { t } = useT();
  const form = useForm({
    initial: { due_date: sale.due_date ?? '' },
    save: ({ due_date }) => call('sales.setDueDate', { id: sale.id, due_date }),
    failed: t('sales.list.detail.change_due_failed'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('sales.list.detail.change_due_title')}
      canSave={form.values.due_date !== ''}
    >
      <DateField {...form.field('due_date')} label={t('sales.list.detail.due_date')} required autoFocus />
    </FormDialog>
  );
}
