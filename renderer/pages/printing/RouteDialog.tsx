/*
 * Edits one print route in a small form dialog and sends the result through 'printing.saveRoute'.
 * The route passed in supplies the starting values, the form hook holds the edits, and the save
 * callback turns them back into a call. The same dialog serves new and stored routes: a route
 * without an id gets the title for a new one.
 */
import type { PrintRoute } from '../../../main/services/printing/records.ts';
import type { PrinterProfile } from '../../../main/services/settings/records.ts';
import type { PrintJobType } from '../../../shared/printing/jobTypes.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { CopiesField } from '../../features/printPreview/index.ts';
import { FormDialog, SelectField, TextField, ToggleField, useForm } from '../../kit/index.ts';

/**
 * Follows the stored record, so is_active is a number compared with 1 and station can be null. The
 * form turns these into a boolean and a text.
 */
export type EditedRoute = Pick<PrintRoute, 'job_type' | 'station' | 'copies' | 'is_active' | 'sort_order'> & {
  /** None for a new one. */
  id?: number;
  /**
   * Null means that no printer has been chosen yet, which matches the first option of the printer
   * list.
   */
  printer_profile_id: number | null;
};

type Props = {
  route: EditedRoute;
  jobTypes: readonly PrintJobType[];
  printers: readonly PrinterProfile[];
  onClose: () => void;
};

export function RouteDialog({ route, jobTypes, printers, onClose }: Props) {
  const { t } = useT();
  const form = useForm({
    initial: {
      job_type: route.job_type,
      station: route.station ?? '',
      printer_profile_id: route.printer_profile_id,
      copies: route.copies,
      is_active: route.is_active === 1,
    },
    // The id and sort_order have no field in the dialog, so they are taken from the route again
    // here. The printer is pulled out of the spread because the form's type allows null where the
    // call wants a number; Number(null) would be 0, hence the required mark on that field.
    save: ({ printer_profile_id, ...values }) =>
      call('printing.saveRoute', {
        ...values,
        id: route.id,
        printer_profile_id: Number(printer_profile_id),
        sort_order: route.sort_order,
      }),
    done: t('settings.printing.toast.saved'),
    failed: t('common.toast.could_not_save'),
    onClose,
  });

  return (
    <FormDialog
      form={form}
      size="sm"
      title={t(route.id ? 'settings.printing.modal.edit_title' : 'settings.printing.modal.new_title')}
    >
      <SelectField
        {...form.field('job_type')}
        label={t('settings.printing.field.printout')}
        options={jobTypes.map((value) => ({ value, label: t(`settings.printing.job.${value}.label`) }))}
      />
      {form.values.job_type === 'kitchen' && (
        <TextField
          {...form.field('station')}
          label={t('settings.printing.field.station')}
          hint={t('settings.printing.field.station_hint')}
          placeholder={t('settings.printing.field.station_placeholder')}
        />
      )}
      <SelectField
        {...form.field('printer_profile_id')}
        required
        label={t('settings.printing.field.printer')}
        options={[
          { value: null, label: t('settings.printing.field.choose_printer') },
          ...printers.map(({ id, name, is_active }) => ({
            value: id,
            label: is_active ? name : t('settings.printing.field.printer_switched_off', { name }),
          })),
        ]}
      />
      <CopiesField
        {...form.field('copies')}
        label={t('settings.printing.field.copies')}
        hint={t('settings.printing.field.copies_hint')}
      />
      <ToggleField
        {...form.field('is_active')}
        label={t('settings.printing.field.in_use')}
        hint={t('settings.printing.field.in_use_hint')}
      />
    </FormDialog>
  );
}
