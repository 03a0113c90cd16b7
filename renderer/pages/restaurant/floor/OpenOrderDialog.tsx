/*
 * Asks for the guests and any custom fields, then opens an order for a table or a takeaway. The
 * form's save makes the call, and the id in its answer goes to the caller through `onOpened`.
 */
import type { FloorTable } from '../../../../main/services/restaurant/records.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { CustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import { FormDialog, NumberField, useForm } from '../../../kit/index.ts';

export const MOST_SEATS = 50;

type Props = {
  /** Null for a takeaway. */
  table: FloorTable | null;
  /** The caller replaces the dialog with the order. */
  onOpened: (orderId: number) => void;
  onClose: () => void;
};

export function OpenOrderDialog({ table, onOpened, onClose }: Props) {
  const { t } = useT();
  const customFields = useCustomFields('restaurant_orders', null);
  // The guests start at the number of seats within the limit: 4 seats give "4", 60 give "50", and
  // a takeaway gives "1".
  const form = useForm({
    initial: { guests: String(Math.min(table?.seats ?? 1, MOST_SEATS)) },
    untracked: ['guests'],
    customFields,
    // A guest count that reads as zero or as nothing is sent as 1. A takeaway has no guest field,
    // so its initial 1 is sent.
    save: ({ guests }) =>
      call('restaurant.openOrder', {
        ...(table ? { table_id: table.id } : { order_type: 'takeaway' }),
        guest_count: readNumber(guests) || 1,
        custom_fields: customFields.payload(),
      }),
    failed: t(table ? 'restaurant.toast.open_table_failed' : 'restaurant.toast.open_order_failed'),
    onSaved: (order) => onOpened(order.id),
  });
  // Both ways of closing are replaced, so the dialog goes straight to `onClose`.
  return (
    <FormDialog
      form={{ ...form, close: onClose, requestClose: async () => onClose() }}
      size="sm"
      title={table ? t('restaurant.open.title', { name: table.name }) : t('restaurant.floor.takeaway')}
      saveLabel={t(table ? 'restaurant.open.open_table' : 'restaurant.open.open_order')}
    >
      {table && (
        <NumberField
          {...form.field('guests')}
          label={t('restaurant.open.guests')}
          whole
          min={1}
          max={MOST_SEATS}
          autoFocus
        />
      )}
      <CustomFields state={customFields} />
    </FormDialog>
  );
}
