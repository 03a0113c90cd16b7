/*
 * Collects the recipient, day, rider and the shop's own fields for one sale's delivery, and books
 * it with a single 'deliveries.create' call. The typed texts live in the form state, which starts
 * from `contact`. The goods still to be delivered come from a query on the sale and enter the form
 * only when somebody chooses a partial delivery. Saving joins the form's values, the typed amounts
 * and the custom answers into one request.
 */
import type { GoodsToDeliver } from '../../../main/services/sales/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { number, todayInZone } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  DateField,
  FormDialog,
  FormGrid,
  LineItems,
  NumberInput,
  TextField,
  Toggle,
  useForm,
} from '../../kit/index.ts';
import { CustomFields, useCustomFields } from '../customFields/index.ts';

/** What the shop knows of the sale's customer. */
export type Contact = { name: string; phone?: string | null; address?: string | null };

type Props = {
  saleId: number;
  contact: Contact | null | undefined;
  onBooked?: () => void;
  onClose: () => void;
};

/** Of these goods, as many go with this delivery as somebody has typed. */
type Going = GoodsToDeliver & { going: string };

/** At the till, a scan belongs to the cart and not into these fields. */
const WORDS = { 'data-scan-input': 'false' };

/** Books the delivery of a sale. Draw it while it is open. */
export function DeliveryDialog({ saleId: sale_id, contact, onBooked, onClose }: Props) {
  const { t } = useT();
  // A null record key means a new record, so `payload()` sends every editable field and not just
  // the changed ones. The same state goes to the form hook and to the drawn fields, so both work
  // on the same answers.
  const customFields = useCustomFields('deliveries', null);
  const form = useForm({
    initial: {
      contact_name: contact?.name ?? '',
      phone: contact?.phone ?? '',
      address: contact?.address ?? '',
      scheduled_for: '',
      rider: '',
      part: null as Going[] | null,
    },
    customFields,
    // Takes `part` and the date out of the values because both are sent in another shape: an empty
    // date becomes null, and `part` becomes `goods`. While `part` is null, `goods` is undefined
    // and no amounts are named. An amount that `readNumber` gives no number for goes out as 0, so
    // its line stays in the list.
    save: ({ scheduled_for, part, ...delivery }) =>
      call('deliveries.create', {
        ...delivery,
        sale_id,
        scheduled_for: scheduled_for || null,
        goods: part?.map(({ product_id, variant_id, going }) => ({
          product_id,
          variant_id,
          quantity: readNumber(going) ?? 0,
        })),
        custom_fields: customFields.payload(),
      }),
    done: t('pos.done.delivery_created'),
    onSaved: onBooked,
    onClose,
  });
  // Empty while the query has no data yet, which also keeps the toggle for a partial delivery
  // hidden until the goods are known.
  const left = useQuery('sales.get', { id: sale_id }).data?.to_deliver ?? [];
  const { part } = form.values;
  // There must be something to split: one line of quantity 1 gives false, while one line of 3 or
  // two lines of 1 give true.
  const hasParts = left.length > 1 || left.some(({ quantity }) => quantity > 1);
  // Copies the goods at the moment of switching on, each with its full quantity, so 3 left starts
  // as "3". Later query results don't touch these lines. Switching off drops the typed amounts,
  // and switching on again starts from the full quantities.
  const choose = (some: boolean) =>
    form.set({ part: some ? left.map((goods) => ({ ...goods, going: String(goods.quantity) })) : null });
  return (
    <FormDialog form={form} title={t('pos.done.deliver')} saveLabel={t('pos.done.send_out')}>
      <FormGrid>
        <TextField
          {...form.field('contact_name')}
          {...WORDS}
          required
          autoFocus={!contact}
          maxLength={200}
          label={t('pos.done.delivery_name')}
        />
        <TextField
          {...form.field('phone')}
          {...WORDS}
          type="tel"
          maxLength={40}
          label={t('customers.form.phone')}
        />
      </FormGrid>
      <TextField
        {...form.field('address')}
        {...WORDS}
        required
        autoFocus={Boolean(contact)}
        maxLength={500}
        placeholder={t('pos.done.delivery_address_placeholder')}
        label={t('pos.done.delivery_address')}
      />
      <FormGrid>
        <DateField
          {...form.field('scheduled_for')}
          {...WORDS}
          min={todayInZone()}
          label={t('trades.deliveries.col.date')}
        />
        <TextField
          {...form.field('rider')}
          {...WORDS}
          maxLength={120}
          placeholder={t('pos.done.rider_placeholder')}
          label={t('pos.done.rider')}
        />
      </FormGrid>
      {(hasParts || part) && (
        <Toggle
          checked={part !== null}
          onChange={choose}
          label={t('pos.done.deliver_part')}
          hint={t('pos.done.deliver_part_hint')}
        />
      )}
      {part && (
        <LineItems
          label={t('pos.done.deliver_part')}
          lines={part}
          onChange={(lines) => form.set({ part: lines })}
          lineKey={({ product_id, variant_id }) => `${product_id}:${variant_id}`}
          removable={false}
          columns={[
            { header: t('sales.list.col_item'), cell: ({ name }) => name },
            {
              header: t('trades.laundry.runs.to_deliver'),
              numeric: true,
              cell: ({ quantity }) => number(quantity),
            },
            {
              header: t('pos.done.goes_now'),
              numeric: true,
              width: 130,
              // `going` stays text while somebody types, so a half-typed number is kept as it is;
              // it is read as a number only on saving.
              cell: ({ name, going }, change) => (
                <NumberInput
                  aria-label={t('pos.done.goes_now_of', { name })}
                  value={going}
                  onChange={(text) => change({ going: text })}
                />
              ),
            },
          ]}
        />
      )}
      <CustomFields state={customFields} />
    </FormDialog>
  );
}
