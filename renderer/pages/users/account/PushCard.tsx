/*
 * Draws the card for push notifications: switching them on or off on this device, listing and
 * removing registered devices, sending a test, and choosing categories and quiet times. The
 * preferences are edited in a form and saved together, while the device actions take effect at
 * once. PushCard holds this device's state through useThisDevice and passes it to ThisDevice,
 * which replaces it after a toggle. Removing a device from the list reads that state again,
 * because the removed one may be the device in hand.
 */
import { Send, Trash2 } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';

import type { DevicePushState } from '../../../../bridge/pos.ts';
import type { PushDevice } from '../../../../main/services/notifications/records.ts';
import { NOTIFICATION_CATEGORIES } from '../../../../shared/notifications/audiences.ts';
import { call } from '../../../core/calls.ts';
import { dateTime } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { storedText } from '../../../core/refusals.ts';
import { withChosen } from '../../../features/pickers/index.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import {
  Badge,
  Button,
  Columns,
  Field,
  FormGrid,
  IconButton,
  Input,
  RecordLines,
  Row,
  TimeField,
  Toggle,
  useAttempt,
  useForm,
  useToast,
} from '../../../kit/index.ts';

/** The notifications that reach one's own phones. */
export function PushCard() {
  const { t } = useT();
  const toast = useToast();
  const { busy, attempt } = useAttempt();
  const devices = useQuery('push.devices').data;
  // The whole query is kept, not just its data, because saving writes the answer back into it.
  const stored = useQuery('push.preferences');
  const thisDevice = useThisDevice();
  const failed = t('common.toast.did_not_work');
  // The form works with empty strings where the stored quiet times are null. The fallbacks also
  // cover the time before the preferences arrive, when the fields are not drawn yet.
  const form = useForm({
    initial: {
      muted: stored.data?.muted ?? [],
      quiet_start: stored.data?.quiet_start ?? '',
      quiet_end: stored.data?.quiet_end ?? '',
    },
    async save({ muted, quiet_start, quiet_end }) {
      // Quiet times are sent as a pair or not at all: 22:00 and 07:00 go out as typed, while 22:00
      // with an empty end becomes null for both.
      const quiet =
        quiet_start && quiet_end ? { quiet_start, quiet_end } : { quiet_start: null, quiet_end: null };
      // The answer replaces the queried preferences, so the initial values above follow what was
      // saved without another read.
      stored.setData(await call('push.savePreferences', { muted, ...quiet }));
      // Half a pair of quiet times was not stored, and must not stay on the screen as if it were.
      form.set({ quiet_start: quiet.quiet_start ?? '', quiet_end: quiet.quiet_end ?? '' });
    },
    done: t('staff.account.push.saved'),
    failed,
  });
  // Holds the categories that are switched off, the reverse of what the toggles show: switching
  // one on takes it out of this list, switching it off puts it in.
  const { muted } = form.values;

  async function sendTest() {
    const { sent, devices, waiting, errors } = await call('push.test');
    // The first error takes the place of the waiting message, and a single error is enough for the
    // warning level even if other sends went through. With no errors and 2 waiting, the toast is a
    // success that mentions the 2.
    toast.push({
      title: t('staff.account.push.test_result', { sent, devices }),
      body: errors[0] ?? (waiting > 0 ? t('staff.account.push.test_waiting', { count: waiting }) : undefined),
      level: errors.length > 0 ? 'warning' : 'success',
    });
  }

  return (
    <SettingsCard
      title={t('staff.account.push.title')}
      description={t('staff.account.push.sub')}
      action={thisDevice.state?.enabled && <Badge tone="ok">{t('staff.account.push.on')}</Badge>}
      form={form}
      footer={
        <Button type="button" icon={Send} loading={busy} onClick={() => attempt(sendTest, { failed })}>
          {t('staff.account.push.test')}
        </Button>
      }
    >
      <ThisDevice {...thisDevice} />
      <div>
        <h3>{t('staff.account.push.devices_title')}</h3>
        {devices && (
          <RecordLines items={devices} empty={t('staff.account.push.no_devices')}>
            {(device) => <DeviceLine device={device} onRemoved={thisDevice.reload} />}
          </RecordLines>
        )}
      </div>
      {stored.data && (
        <>
          <h3>{t('staff.account.push.what_title')}</h3>
          <Columns least={200} gap="s">
            {NOTIFICATION_CATEGORIES.map((category) => (
              <Toggle
                key={category}
                label={t(`staff.account.push.category.${category}`)}
                checked={!muted.includes(category)}
                onChange={(on) => form.set({ muted: withChosen(muted, [category], !on) })}
              />
            ))}
          </Columns>
          <p className="settings-note">{t('staff.account.push.only_yours')}</p>
          <FormGrid>
            <TimeField
              {...form.field('quiet_start')}
              label={t('staff.account.push.quiet_from')}
              hint={t('staff.account.push.quiet_hint')}
            />
            <TimeField {...form.field('quiet_end')} label={t('staff.account.push.quiet_to')} />
          </FormGrid>
        </>
      )}
    </SettingsCard>
  );
}

/**
 * Each line has its own attempt, so removing one device shows progress on that line's button only.
 * The onRemoved callback runs inside the attempt and only after the device was unregistered.
 */
function DeviceLine({ device, onRemoved }: { device: PushDevice; onRemoved: () => void }) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  // A stored error takes the place of the last-seen time in the small print.
  const { id, label, last_error, last_seen_at } = device;
  return (
    <>
      <div>
        {label}
        <small>
          {last_error
            ? t('staff.account.push.device_error', { error: storedText(last_error) })
            : t('staff.account.push.device_line', { when: dateTime(last_seen_at) })}
        </small>
      </div>
      <IconButton
        icon={Trash2}
        label={t('staff.account.push.remove', { device: label ?? '' })}
        loading={busy}
        onClick={() =>
          attempt(() => call('push.unregister', { id }).then(onRemoved), {
            failed: t('common.toast.did_not_work'),
          })
        }
      />
    </>
  );
}

/**
 * Used when reading the state fails, so that ThisDevice can show a reason instead of staying
 * blank.
 */
const NOT_CONFIGURED: DevicePushState = { available: false, enabled: false, reason: 'not_configured' };

function useThisDevice() {
  // Null means not read yet, which is different from a state that says unavailable.
  const [state, setState] = useState<DevicePushState | null>(null);
  // Without devicePush on the bridge the whole chain is skipped and the state stays null. The
  // empty dependency list keeps this function the same across renders, so the effect below runs
  // once per mount. The void matters too: an effect may return only a cleanup function, not a
  // promise.
  const reload = useCallback(
    () => void window.pos.devicePush?.state().then(setState, () => setState(NOT_CONFIGURED)),
    [],
  );
  useEffect(reload, [reload]);
  return { state, setState, reload };
}

function ThisDevice({ state, setState }: ReturnType<typeof useThisDevice>) {
  const { t, tk } = useT();
  const toast = useToast();
  const { busy, attempt } = useAttempt();
  const host = window.pos.devicePush;
  // Has to come before the null check, since without a host the state never arrives and the note
  // would never show.
  if (!host) return <p className="settings-note">{t('staff.account.push.desktop')}</p>;
  if (!state) return null;
  const { available, enabled, reason, token } = state;
  // A device that is enabled but no longer available still gets the button, so that it can be
  // turned off.
  if (!enabled && !available) {
    return (
      <p className="settings-note">
        {tk(`staff.account.push.reason.${reason}`, undefined, t('staff.account.push.reason.unsupported'))}
      </p>
    );
  }

  const toggle = async () => {
    // The direction comes from the state at the last render, but what is shown afterwards is the
    // state the host reports, which can differ from what was asked for.
    const next = await (enabled ? host.disable() : host.enable());
    setState(next);
    // Turning on ended with a reason instead of success, so no success toast follows. The new
    // state is already set by then, and if it is also unavailable the note with the reason
    // replaces the button.
    if (!enabled && !next.enabled && next.reason) return;
    toast.push({
      title: t(next.enabled ? 'staff.account.push.turned_on' : 'staff.account.push.turned_off'),
      level: 'success',
    });
  };

  // The token is read-only and selects itself on focus, so it can be copied whole.
  return (
    <>
      <Row>
        {enabled && <p>{t('staff.account.push.on_here')}</p>}
        <Button
          type="button"
          loading={busy}
          onClick={() => attempt(toggle, { failed: t('common.toast.did_not_work') })}
        >
          {t(enabled ? 'staff.account.push.turn_off' : 'staff.account.push.turn_on')}
        </Button>
      </Row>
      {enabled && token && (
        <Field label={t('staff.account.push.token')}>
          <Input readOnly value={token} onFocus={({ target }) => target.select()} />
        </Field>
      )}
    </>
  );
}
