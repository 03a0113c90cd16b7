/*
 * Lets the waiter settings be read and changed one field at a time. The query result goes down to
 * the cards, and each field hands a patch with just its own key to the shared save, which reports
 * the outcome in a toast. Switches save on change, numbers when their field loses focus, and the
 * volume when the slider is let go. The number and volume fields keep a local value meanwhile, so
 * unfinished input is not sent.
 */
import { BellRing } from 'lucide-react';
import { clamp, roundHalfUp } from '../../../shared/rounding.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';
import { WAITER_LIMITS, type WaiterSettings } from '../../../shared/waiters/settings.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { ringer } from '../../features/ringer/index.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import {
  Button,
  FormGrid,
  Loaded,
  NumberField,
  Slider,
  Stack,
  Toggle,
  useAttempt,
  useDerivedState,
} from '../../kit/index.ts';

/**
 * Upper limit in milliseconds for the trial, so a test ring ends after 3 seconds without anybody
 * answering it.
 */
const TRIAL_RING_MS = 3000;

/**
 * A setting counts as a number because it has an entry in the limits, which also give the range
 * that NumberSetting clamps to.
 */
type NumberKey = keyof typeof WAITER_LIMITS;
/**
 * What has no limits is taken for a switch. A new setting that is not a boolean therefore needs an
 * entry there, or it ends up among the keys that Toggle accepts.
 */
type SwitchKey = Exclude<keyof WaiterSettings, NumberKey>;
/**
 * Resolves to whether the patch was stored. NumberSetting relies on this to decide if it may
 * replace the typed text.
 */
type Save = (patch: Partial<WaiterSettings>) => Promise<boolean>;

/** Each change is saved at once. It shows on the Waiters page and in Settings. */
export default function WaiterSettingsPanel() {
  const query = useQuery('waiters.settings');
  return <Loaded query={query}>{(settings) => <Cards settings={settings} />}</Loaded>;
}

function Cards({ settings }: { settings: WaiterSettings }) {
  const { t } = useT();
  const { attempt } = useAttempt();
  // The patch holds the changed key alone, so saving one field does not send back older values of
  // the others.
  const save: Save = (patch) =>
    attempt(() => call('waiters.saveSettings', patch), {
      done: t('common.toast.settings_saved'),
      failed: t('common.toast.could_not_save'),
    });
  // Ties a settings key to the stem of its texts, since the two can differ: allow_claim is
  // labelled by claim and claim_hint.
  const toggle = (
    key: SwitchKey,
    text: 'restrict' | 'claim' | 'ready' | 'nudge_auto' | 'ring_sound' | 'ring_vibrate',
  ) => (
    <Toggle
      checked={settings[key]}
      onChange={(on) => save({ [key]: on })}
      label={t(`restaurant.waiters.set.${text}`)}
      hint={t(`restaurant.waiters.set.${text}_hint`)}
    />
  );
  // Shared by the three nudge numbers. With automatic nudging off they are disabled but still show
  // their stored values.
  const nudging = { settings, save, disabled: !settings.nudge_auto };

  async function tryRing() {
    // Browsers hold back sound until the user acts, so the unlock is done from this click and
    // awaited before the ring starts.
    await ringer.unlock();
    // These are the stored settings: a volume that is still being dragged is not heard until it
    // has been saved.
    const { ring_sound: sound, ring_volume: volume, ring_vibrate: vibrate } = settings;
    ringer.start({ sound, volume, vibrate, capMs: TRIAL_RING_MS });
  }

  return (
    <Stack>
      <SettingsCard title={t('restaurant.waiters.set.floor_title')}>
        {toggle('restrict_to_assigned', 'restrict')}
        {toggle('allow_claim', 'claim')}
        {toggle('alert_on_ready', 'ready')}
        <FormGrid>
          <NumberSetting
            name="stale_minutes"
            label={t('restaurant.waiters.set.stale')}
            hint={t('restaurant.waiters.set.stale_hint')}
            {...{ settings, save }}
          />
        </FormGrid>
      </SettingsCard>
      <SettingsCard
        title={t('restaurant.waiters.set.nudge_title')}
        footer={
          <Button type="button" icon={BellRing} onClick={tryRing}>
            {t('restaurant.waiters.set.ring_try')}
          </Button>
        }
      >
        {toggle('nudge_auto', 'nudge_auto')}
        <FormGrid columns={3}>
          <NumberSetting
            name="nudge_first_seconds"
            label={t('restaurant.waiters.set.nudge_first')}
            {...nudging}
          />
          <NumberSetting
            name="nudge_every_seconds"
            label={t('restaurant.waiters.set.nudge_every')}
            {...nudging}
          />
          <NumberSetting name="nudge_max" label={t('restaurant.waiters.set.nudge_max')} {...nudging} />
        </FormGrid>
        <p className="settings-note">{t('restaurant.waiters.set.nudge_hint')}</p>
        {toggle('ring_sound', 'ring_sound')}
        <VolumeSetting {...{ settings, save }} />
        {toggle('ring_vibrate', 'ring_vibrate')}
      </SettingsCard>
    </Stack>
  );
}

type SettingProps = { settings: WaiterSettings; save: Save };
type NumberSettingProps = SettingProps & {
  name: NumberKey;
  label: string;
  hint?: string;
  disabled?: boolean;
};

/** Saves when it is left, rounded and held within its range. */
function NumberSetting({ settings, save, name, ...field }: NumberSettingProps) {
  const stored = settings[name];
  // The text is held apart from the number, so a field can be empty or half typed without that
  // counting as a value.
  const [text, setText] = useDerivedState(stored, () => String(stored));

  async function saveTyped() {
    // An emptied field counts as 0 and goes through the same steps as a typed 0.
    const typed = text === '' ? 0 : readNumber(text);
    // Text that gives no number is left standing, unsaved, for the user to correct.
    if (typed === null) return;
    const { min, max } = WAITER_LIMITS[name];
    // For stale_minutes a 0 means keep what was stored: with 10 stored, clearing the field brings
    // 10 back. Elsewhere a 0 is raised to the minimum if that is higher. Rounding comes before
    // clamping, so 2.5 becomes 3 and is then held within the range.
    const value = typed === 0 && name === 'stale_minutes' ? stored : clamp(roundHalfUp(typed), min, max);
    // An unchanged value skips the request but still tidies the text. After a failed save the
    // typed text stays, so the input is not lost.
    if (value === stored || (await save({ [name]: value }))) setText(String(value));
  }

  return (
    <NumberField
      {...field}
      value={text}
      onChange={setText}
      onBlur={saveTyped}
      onUndo={() => setText(String(stored))}
    />
  );
}

function VolumeSetting({ settings, save }: SettingProps) {
  const { t } = useT();
  const stored = settings.ring_volume;
  // Follows the thumb while it moves. Dragging from 40 to 60 in steps of 5 changes this four times
  // but leads to one save.
  const [volume, setVolume] = useDerivedState(stored, () => stored);
  // Releases bubble up from the slider, including the key release after tabbing into it. The
  // comparison keeps those that changed nothing from sending a request.
  const saveMoved = () => volume !== stored && save({ ring_volume: volume });
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only hears when the slider inside is let go
    <div onPointerUp={saveMoved} onKeyUp={saveMoved}>
      <Slider
        label={t('restaurant.waiters.set.ring_volume')}
        {...WAITER_LIMITS.ring_volume}
        step={5}
        unit="%"
        value={volume}
        onChange={setVolume}
        disabled={!settings.ring_sound}
      />
    </div>
  );
}
