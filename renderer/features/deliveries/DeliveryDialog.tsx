import { call } from '../../core/calls.ts';
import { todayInZone } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { DateField, FormDialog, FormGrid, TextField, useForm } from '../../kit/index.ts';
import { CustomFields, useCustomFields } from '../customFields/index.ts';

/** What the shop knows of the sale's customer. */
export type Contact = { name: string; phone?: string | null; address?: string | null };

type Props = {
  saleId: number;
  contact: Contact | null | undefined;
  onBooked?: () => void;
  onClose: () => void;
};

/** At the till, a scan belongs to the cart and not into these fields. */
const WORDS = { 'data-scan-input': 'false' };

/** Books the delivery of a sale. Draw it while it is open. */
export function DeliveryDialog({ saleId: sale_id, contact, onBooked, onClose }: Props) {
  const { t } = useT();
  const customFields = useCustomFields('deliveries', null);
  const form = useForm({
    initial: {
      contact_name: contact?.name ?? '',
      phone: contact?.phone ?? '',
      address: contact?.address ?? '',
      scheduled_for: '',
      rider: '',
    },
    customFields,
    save: ({ scheduled_for, ...delivery }) =>
      call('deliveries.create', {
        ...delivery,
        sale_id,
        scheduled_for: scheduled_for || null,
        custom_fields: customFields.payload(),
      }),
    done: t('pos.done.delivery_created'),
    onSaved: onBooked,
    onClose,
  });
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
      <CustomFields state={customFields} />
    </FormDialog>
  );
}
