/*
 * Adds, edits or removes one table of the floor plan, depending on whether a table is passed in.
 * The form holds its values as typed, and saving turns them into one call that also carries the
 * custom fields. Removing goes through the same 'restaurant.saveTable' call, with a delete flag in
 * place of the values.
 */
import { Trash2 } from 'lucide-react';
import type { FloorTable, RestaurantSection } from '../../../../main/services/restaurant/records.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { CustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import {
  Button,
  FormDialog,
  NumberField,
  optionsOf,
  SelectField,
  TextField,
  useAttempt,
  useForm,
} from '../../../kit/index.ts';
import { MOST_SEATS } from './OpenOrderDialog.tsx';

/**
 * Both the seats a new table starts with and the number saved when the field gives nothing or
 * zero.
 */
const USUAL_SEATS = 4;

type Props = { table: FloorTable | null; sections: readonly RestaurantSection[]; onClose: () => void };

export function TableDialog({ table, sections, onClose }: Props) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  // A new table has no uuid yet, so the custom fields start without a record to read from.
  const customFields = useCustomFields('restaurant_tables', table?.uuid ?? null);
  const failed = t('restaurant.toast.save_table_failed');
  const form = useForm({
    initial: {
      name: table?.name ?? '',
      seats: String(table?.seats ?? USUAL_SEATS),
      section_id: table?.section_id ?? null,
    },
    customFields,
    // The position is not edited here, so it is passed along unchanged. A new table sends neither
    // an id nor a position.
    save: (values) =>
      call('restaurant.saveTable', {
        ...values,
        id: table?.id,
        seats: readNumber(values.seats) || USUAL_SEATS,
        pos_x: table?.pos_x,
        pos_y: table?.pos_y,
        custom_fields: customFields.payload(),
      }),
    failed,
    onClose,
  });

  // Works on the table as it was passed in, so the question names the saved table even if another
  // name has been typed into the form.
  async function remove({ id, name }: FloorTable) {
    const ask = {
      title: t('restaurant.table.remove_title', { name }),
      message: t('restaurant.table.remove_message'),
      confirmLabel: t('common.actions.remove'),
    };
    // The dialog closes only on a truthy result. Otherwise it stays open with the typed values in
    // place.
    if (await attempt(() => call('restaurant.saveTable', { id, delete: true }), { ask, failed }))
      form.close();
  }

  return (
    <FormDialog
      form={form}
      size="sm"
      title={table ? t('restaurant.table.edit_title', { name: table.name }) : t('restaurant.table.add_title')}
      saveLabel={t('restaurant.table.save')}
      canSave={form.values.name.trim() !== ''}
      actions={
        table && (
          <Button type="button" variant="subtle" icon={Trash2} loading={busy} onClick={() => remove(table)}>
            {t('common.actions.remove')}
          </Button>
        )
      }
    >
      <TextField
        {...form.field('name')}
        label={t('restaurant.table.name')}
        maxLength={120}
        required
        autoFocus
      />
      <NumberField
        {...form.field('seats')}
        label={t('restaurant.table.seats')}
        whole
        min={0}
        max={MOST_SEATS}
      />
      <SelectField
        {...form.field('section_id')}
        label={t('restaurant.table.section')}
        hint={t('restaurant.optional')}
        options={optionsOf(sections, t('restaurant.table.no_section'))}
      />
      <CustomFields state={customFields} />
    </FormDialog>
  );
}
