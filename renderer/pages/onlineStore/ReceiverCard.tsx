/*
 * Edits the port and host of the receiver and shows its current state. The form starts from the
 * status passed in and saves through one call, while the badge and description are read from that
 * status and not from what is being typed.
 */
import type { WooReceiverStatus } from '../../../main/services/onlineStore/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import { Badge, FormGrid, NumberField, SelectField, useForm } from '../../kit/index.ts';

/**
 * Used on saving when the port field yields no usable number.
 */
const USUAL_PORT = 8787;

export function ReceiverCard({ receiver }: { receiver: WooReceiverStatus }) {
  const { t } = useT();
  // The field works with text, so the port becomes a string here and a number again on saving.
  const form = useForm({
    initial: { port: String(receiver.port), host: receiver.host },
    // "9000" is sent as 9000. An empty field converts to 0 and letters to NaN; both are falsy, so
    // the usual port is sent instead.
    save: ({ port, host }) => call('woo.setReceiver', { port: Number(port) || USUAL_PORT, host }),
    done: t('settings.online_store.receiver.toast.saved'),
    failed: t('common.toast.could_not_save'),
  });
  return (
    <SettingsCard
      form={form}
      title={t('settings.online_store.receiver.title')}
      description={
        receiver.port_in_use
          ? t('errors.lan.port_in_use', { port: String(receiver.port) })
          : t('settings.online_store.receiver.sub')
      }
      action={
        <Badge tone={receiver.running ? 'ok' : receiver.port_in_use ? 'warn' : 'neutral'}>
          {t(
            receiver.running
              ? 'settings.online_store.receiver.listening'
              : 'settings.online_store.receiver.off',
          )}
        </Badge>
      }
    >
      <FormGrid>
        <NumberField
          {...form.field('port')}
          label={t('settings.online_store.receiver.port')}
          whole
          min={1024}
          max={65535}
        />
        <SelectField
          {...form.field('host')}
          label={t('settings.online_store.receiver.host')}
          options={[
            { value: '127.0.0.1', label: t('settings.online_store.receiver.host_local') },
            { value: '0.0.0.0', label: t('settings.online_store.receiver.host_network') },
          ]}
        />
      </FormGrid>
    </SettingsCard>
  );
}
