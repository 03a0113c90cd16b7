/*
 * Asks what became of one serial number and saves the answer in one of two ways. The form holds a
 * single value, the id of a sale line, and whether that is empty decides which call is made.
 */
import { call } from '../../core/calls.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { FormDialog, SelectField, useForm } from '../../kit/index.ts';

/** Strikes off the number of a lost piece, or notes with which online order it was sent. */
export function SerialGoneDialog({
  product_id,
  serial,
  onClose,
}: {
  product_id: number;
  serial: string;
  onClose: () => void;
}) {
  const { t } = useT();
  // While the sales are loading, or if there are none, the list is empty and the choice is hidden.
  // The form then keeps its empty value, and saving writes the number off.
  const online = useQuery('serials.withoutSerial', { product_id }).data ?? [];
  const form = useForm({
    initial: { sale_item_id: '' },
    save: ({ sale_item_id }): Promise<unknown> =>
      sale_item_id
        ? call('serials.recordSent', { product_id, serial, sale_item_id: Number(sale_item_id) })
        : call('serials.writeOff', { product_id, serials: [serial] }),
    failed: t('common.toast.could_not_save'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('products.serials.strike_off', { serial })}
      saveLabel={t('common.actions.remove')}
    >
      <p>{t('products.serials.strike_off_message')}</p>
      {online.length > 0 && (
        <SelectField
          {...form.field('sale_item_id')}
          label={t('products.serials.went')}
          options={[
            { value: '', label: t('products.serials.lost') },
            ...online.map(({ sale_item_id, receipt_no, customer_name }) => ({
              value: String(sale_item_id),
              label: t('products.serials.sent_with', {
                sale: dotted(receipt_no, customer_name),
              }),
            })),
          ]}
        />
      )}
    </FormDialog>
  );
}
