/*
 * Sends the order's slip to the client by WhatsApp, SMS or email. The form holds a channel and a
 * recipient, which by() fills as a pair from the customer's details, and the recipient can be
 * corrected before sending.
 */
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useSettings } from '../../../features/settings/index.ts';
import { FormDialog, SelectField, TextField, useForm } from '../../../kit/index.ts';
import type { OrderDialogProps } from './dialogProps.ts';

type Channel = 'whatsapp' | 'sms' | 'email';

export function SendModal({ detail: { order, customer }, onClose }: OrderDialogProps) {
  const { t } = useT();
  const { messaging } = useSettings().fashion;
  // WhatsApp falls back to the phone number, also when its own number is an empty string.
  const addresses = {
    whatsapp: customer.whatsapp || customer.phone,
    sms: customer.phone,
    email: customer.email,
  };
  // Switching channel replaces the recipient too, including one typed by hand, so a phone number
  // is not carried over to email.
  const by = (channel: Channel) => ({ channel, recipient: addresses[channel] ?? '' });
  const form = useForm({
    initial() {
      // With messaging set to 'none', a customer with an email starts on email and one without
      // starts on WhatsApp.
      if (messaging === 'sms') return by('sms');
      return by(messaging === 'none' && customer.email ? 'email' : 'whatsapp');
    },
    save: (target) => call('atelier.sendSlip', { ...target, order_id: order.id }),
    done: ({ queued }) => ({
      title: t(queued ? 'fashion.atelier.on_its_way' : 'fashion.atelier.already_sent'),
      body: t('fashion.atelier.goes_out_online'),
    }),
    failed: t('fashion.atelier.send_failed'),
    onClose,
  });
  return (
    <FormDialog
      form={form}
      size="sm"
      title={t('fashion.atelier.send_title')}
      saveLabel={t('fashion.atelier.send')}
    >
      <SelectField
        label={t('fashion.atelier.by')}
        value={form.values.channel}
        onChange={(channel: Channel) => form.set(by(channel))}
        options={[
          { value: 'whatsapp', label: 'WhatsApp' },
          { value: 'sms', label: 'SMS' },
          { value: 'email', label: t('fashion.atelier.email') },
        ]}
      />
      <TextField
        {...form.field('recipient')}
        label={t('fashion.atelier.to')}
        dir="ltr"
        maxLength={160}
        required
      />
    </FormDialog>
  );
}
