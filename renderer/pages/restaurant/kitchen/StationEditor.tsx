/*
 * Edits a kitchen or bar station, or adds one when no station is passed in. Its own settings and
 * its links to categories, people and printers share one form but are saved by two calls, the
 * station first because the links need its id. The links of an existing station are loaded
 * separately, and until they arrive they can be neither changed nor saved. The chosen ring can be
 * heard before anything is saved.
 */
import { Volume2 } from 'lucide-react';
import type { Station, StationMappings } from '../../../../main/services/restaurant/records.ts';
import { QUEUE_MODES } from '../../../../shared/restaurant/statuses.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { isRingTone, RING_TONES, ringer } from '../../../features/ringer/index.ts';
import {
  Button,
  Columns,
  Field,
  FormDrawer,
  MultiChips,
  Notice,
  NumberField,
  optionsOf,
  SelectField,
  TextField,
  ToggleField,
  useForm,
} from '../../../kit/index.ts';
import { ringLike } from './stationRing.ts';

const SAMPLE_RING_MS = 2600;
/**
 * Stands in for the links while none are loaded, so the form has its four lists from the start.
 */
const NO_MAPPINGS: StationMappings = {
  category_ids: [],
  user_ids: [],
  printer_profile_ids: [],
  waiter_user_ids: [],
};

/**
 * Numbers are held as text because that is what the number fields edit, and they are read back on
 * saving. The fallbacks are the settings a new station starts with. A null queue_mode is a real
 * choice, meaning that the station follows the general one, and an empty target means that none is
 * set.
 */
function valuesOf(station: Station | null) {
  return {
    name: station?.name ?? '',
    kind: station?.kind ?? 'kitchen',
    code: station?.code ?? '',
    sort_order: String(station?.sort_order ?? 0),
    queue_mode: station?.queue_mode ?? null,
    ring_enabled: station?.ring_enabled ?? true,
    ring_tone: station?.ring_tone ?? 'bell',
    ring_volume: String(station?.ring_volume ?? 70),
    ring_until_ack: station?.ring_until_ack ?? true,
    ring_repeat_seconds: String(station?.ring_repeat_seconds ?? 20),
    target_minutes: String(station?.target_minutes ?? ''),
  };
}

export function StationEditor({ station, onClose }: { station: Station | null; onClose: () => void }) {
  const { t } = useT();
  // A new station has no links to ask for, so the query stays off and the 0 is never sent. This
  // leaves stored undefined, which the form and the link lists below rely on.
  const stored = useQuery(
    'stations.mappings',
    { station_id: station?.id ?? 0 },
    { enabled: station !== null },
  ).data;
  const categories = optionsOf(useQuery('categories.list').data);
  // Users carry a full_name, which is renamed here because the option list is built from id and
  // name. The result serves both the cooks and the waiters.
  const people = optionsOf(
    useQuery('users.list').data?.map(({ id, full_name }) => ({ id, name: full_name })),
  );
  const printers = optionsOf(useQuery('settings.listPrinters').data);

  const form = useForm({
    initial: { ...valuesOf(station), mappings: stored ?? NO_MAPPINGS },
    // Splits the links off from the station's own values, since each part goes to a call of its
    // own. The numbers are put after the spread so that they replace their typed text.
    async save({ mappings, ...values }) {
      // An empty order or volume is saved as 0, while an empty or zero repeat becomes 20 seconds.
      // An empty target has no fallback, so it is not turned into a number. The active state isn't
      // edited here and is passed along as it stands.
      const { id } = await call('stations.save', {
        ...values,
        id: station?.id,
        is_active: station?.is_active,
        sort_order: readNumber(values.sort_order) ?? 0,
        ring_volume: readNumber(values.ring_volume) ?? 0,
        ring_repeat_seconds: readNumber(values.ring_repeat_seconds) || 20,
        target_minutes: readNumber(values.target_minutes),
      });
      // Links are written only if they were loaded. Otherwise the empty lists of the form would
      // wipe the links that the station already has. If this call fails, the station's own values
      // have been saved all the same.
      if (stored) await call('stations.setMappings', { station_id: id, ...mappings });
    },
    done: t('common.toast.saved'),
    onClose,
  });

  // Plays the tone and volume now in the form, not the saved ones. Browsers hold back sound until
  // the user has acted, so the click is used to unlock it before the ring starts.
  async function hearIt() {
    await ringer.unlock();
    ringLike(form.values.ring_tone, readNumber(form.values.ring_volume) ?? 0, SAMPLE_RING_MS);
  }

  // Each entry pairs a key of the mappings with the ending of its translation keys. The constant
  // type keeps both as exact names, so a misspelt one fails the type check.
  const lists = [
    { list: 'category_ids', text: 'categories', options: categories },
    { list: 'user_ids', text: 'people', options: people },
    { list: 'printer_profile_ids', text: 'printers', options: printers },
    { list: 'waiter_user_ids', text: 'waiters', options: people },
  ] as const;

  // The queue choices put null first, shown as following the general mode. A new station gets a
  // note to save first, and its link lists stay disabled as long as nothing is stored. Changing
  // one list copies the other three, because the form holds all four as one value.
  return (
    <FormDrawer
      form={form}
      size="lg"
      title={station?.name ?? t('settings.stations.add')}
      description={t('settings.stations.editor_description')}
      saveLabel={t('common.actions.save_changes')}
    >
      <Columns>
        <TextField
          {...form.field('name')}
          label={t('settings.stations.name')}
          placeholder={t('settings.stations.name_placeholder')}
          maxLength={120}
          required
          autoFocus
        />
        <SelectField
          {...form.field('kind')}
          label={t('settings.stations.kind')}
          options={(['kitchen', 'bar'] as const).map((value) => ({
            value,
            label: t(`settings.stations.kind.${value}`),
          }))}
        />
        <TextField
          {...form.field('code')}
          label={t('settings.stations.code')}
          hint={t('settings.stations.code_hint')}
          maxLength={12}
        />
        <NumberField
          {...form.field('sort_order')}
          label={t('settings.stations.order')}
          whole
          min={0}
          max={9999}
        />
        <SelectField
          {...form.field('queue_mode')}
          label={t('settings.stations.queue_mode')}
          hint={t('settings.stations.station_queue_hint')}
          options={[null, ...QUEUE_MODES].map((value) => ({
            value,
            label: t(`settings.stations.queue.${value ?? 'follow'}`),
          }))}
        />
        <NumberField
          {...form.field('target_minutes')}
          label={t('settings.stations.target')}
          hint={t('settings.stations.target_hint')}
          min={0}
          max={1440}
        />
      </Columns>

      <ToggleField
        {...form.field('ring_enabled')}
        label={t('settings.stations.ring')}
        hint={t('settings.stations.ring_hint')}
      />
      <Columns>
        <div className="settings-adder">
          <SelectField
            {...form.field('ring_tone')}
            label={t('settings.stations.tone')}
            options={Object.keys(RING_TONES)
              .filter(isRingTone)
              .map((value) => ({ value, label: t(`settings.stations.tone.${value}`) }))}
          />
          <Button type="button" icon={Volume2} onClick={hearIt}>
            {t('settings.stations.hear_it')}
          </Button>
        </div>
        <NumberField {...form.field('ring_volume')} label={t('settings.stations.volume')} min={0} max={100} />
      </Columns>
      <ToggleField
        {...form.field('ring_until_ack')}
        label={t('settings.stations.until_seen')}
        hint={t('settings.stations.until_seen_hint')}
      />
      <NumberField
        {...form.field('ring_repeat_seconds')}
        label={t('settings.stations.repeat')}
        hint={t('settings.stations.repeat_hint')}
        min={0}
        max={300}
      />

      {!station && <Notice>{t('settings.stations.save_first')}</Notice>}
      {lists.map(({ list, text, options }) => (
        <Field key={list} label={t(`settings.stations.${text}`)} hint={t(`settings.stations.${text}_hint`)}>
          {options.length === 0 ? (
            <p className="settings-note">{t('settings.stations.nothing_to_map')}</p>
          ) : (
            <MultiChips
              disabled={!stored}
              options={options}
              value={form.values.mappings[list]}
              onChange={(ids) => form.set({ mappings: { ...form.values.mappings, [list]: ids } })}
            />
          )}
        </Field>
      ))}
    </FormDrawer>
  );
}
