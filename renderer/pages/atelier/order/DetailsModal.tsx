/*
 * Edits the dates, people, measurements and notes of an existing order. The form starts from the
 * stored values, turned into what the fields can hold, and saving sends the whole set back in one
 * atelier.updateOrder call. Garments and prices have no field here.
 */
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import {
  DateField,
  DateTimeField,
  FormDialog,
  FormGrid,
  SelectField,
  TextareaField,
  TextField,
  toIso,
  toLocal,
  useForm,
} from '../../../kit/index.ts';
import { MeasurementsField } from '../MeasurementsField.tsx';
import { useStaffOptions } from '../useStaffOptions.ts';
import type { OrderDialogProps } from './dialogProps.ts';

/** What may change after the order was taken. */
export function DetailsModal({ detail: { order, measurements }, onClose }: OrderDialogProps) {
  const { t } = useT();
  // Shared by both selects. With ids 3 and 5 on offer and 9 stored, staffWith adds 9 for that
  // select only, so its value still has a matching option.
  const staff = useStaffOptions(t('fashion.atelier.not_assigned'), { withRole: true });
  // Somebody who has left since still stands on the order.
  const staffWith = (id: number | null, name: string | null) =>
    id === null || staff.some(({ value }) => value === id)
      ? staff
      : [...staff, { value: id, label: name ?? '—' }];
  // Missing dates and texts become empty strings for their inputs, while ids stay null, which
  // staffWith reads as nobody to add.
  const form = useForm({
    initial: {
      measurement_version_id: order.measurement_version_id,
      expected_at: toLocal(order.expected_at),
      measurement_date: order.measurement_date ?? '',
      fabric_ready_date: order.fabric_ready_date ?? '',
      event_date: order.event_date ?? '',
      occasion: order.occasion ?? '',
      designer_id: order.designer_id,
      sales_rep_id: order.sales_rep_id,
      notes: order.notes ?? '',
    },
    // The spread comes first so that the converted expected_at replaces the local text of the same
    // name. A time that converts to nothing is sent as an explicit null.
    save: (details) =>
      call('atelier.updateOrder', {
        ...details,
        id: order.id,
        expected_at: toIso(details.expected_at, order.expected_at) ?? null,
      }),
    done: t('common.toast.saved'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  return (
    <FormDialog form={form} title={order.order_no}>
      <MeasurementsField
        {...form.field('measurement_version_id')}
        customerId={order.customer_id}
        stored={measurements}
      />
      <FormGrid>
        <DateTimeField
          {...form.field('expected_at')}
          label={t('fashion.atelier.ready_by')}
          defaultTime="17:00"
        />
        <DateField
          {...form.field('measurement_date')}
          happened
          label={t('fashion.atelier.measured_on_label')}
        />
        <DateField {...form.field('fabric_ready_date')} label={t('fashion.atelier.fabric_ready_by')} />
        <DateField {...form.field('event_date')} label={t('fashion.atelier.event')} />
        <SelectField
          {...form.field('designer_id')}
          label={t('fashion.atelier.designer')}
          options={staffWith(order.designer_id, order.designer_name)}
        />
        <SelectField
          {...form.field('sales_rep_id')}
          label={t('fashion.atelier.sales_rep')}
          options={staffWith(order.sales_rep_id, order.sales_rep_name)}
        />
      </FormGrid>
      <TextField {...form.field('occasion')} label={t('fashion.atelier.occasion')} maxLength={160} />
      <TextareaField {...form.field('notes')} label={t('fashion.atelier.notes')} rows={2} maxLength={2000} />
    </FormDialog>
  );
}
