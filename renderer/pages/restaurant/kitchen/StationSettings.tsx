/*
 * Lists the stations and holds the settings that concern them together: whether they are shared
 * and which queue mode they follow by default. Everything waits for the station summaries, while
 * the sharing state loads on its own and keeps its switch disabled until it is there. Changes to
 * sharing, queue mode and activity are sent at once, and only the editor collects values for a
 * later save. One piece of state decides whether that editor is open, and for which station.
 */
import { Bell, ChefHat, Plus, Wine } from 'lucide-react';
import type { Station, StationSummary } from '../../../../main/services/restaurant/records.ts';
import { QUEUE_MODES } from '../../../../shared/restaurant/statuses.ts';
import { call } from '../../../core/calls.ts';
import { dotted, percent } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import {
  Button,
  Icon,
  Loaded,
  SelectField,
  Tag,
  Toggle,
  useAttempt,
  useEditedRow,
} from '../../../kit/index.ts';
import { StationEditor } from './StationEditor.tsx';
import './stations.css';

export default function StationSettings() {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  // Switched-off stations are included, so they stay in the list and can still be edited.
  const summaries = useQuery('stations.summaries', { include_inactive: true });
  const sharing = useQuery('stations.sharing').data;
  // Reads as not shared while the state is still loading. The switch is disabled for that time, so
  // this passing value can't be acted on.
  const shared = sharing?.mode === 'shared';
  // Holds null for a closed editor, 'new' for adding, or the station being edited. The editor
  // itself knows only a station or null, so 'new' is turned into null when it is opened.
  const [edited, setEdited] = useEditedRow<Station, 'new'>(summaries.data);
  const failed = t('common.toast.could_not_save');

  // The switch gives a boolean, which becomes the named mode the backend takes. The message
  // afterwards depends on the direction of the change.
  const share = (on: boolean) =>
    attempt(() => call('stations.setSharing', { mode: on ? 'shared' : 'local' }), {
      done: t(on ? 'settings.stations.sharing_on' : 'settings.stations.sharing_off'),
      failed,
    });

  // Asks first, naming the station in the question, and shares its busy state with the sharing
  // switch and the queue choice, which are disabled while it runs.
  const switchOff = ({ id, name }: Station) =>
    attempt(() => call('stations.deactivate', { id }), {
      ask: {
        title: t('settings.stations.switch_off_title', { name }),
        message: t('settings.stations.switch_off_confirm', { name }),
        confirmLabel: t('settings.stations.switch_off'),
      },
      failed,
    });

  // The general queue mode is read off the first station without a mode of its own, since its
  // effective mode is the general one. If all stations set their own, the choice shows fifo.
  // Switching off is offered for an active station only while another is active too: with two
  // active and one off, both active rows have the button, and once one of them is switched off the
  // last has none.
  return (
    <Loaded query={summaries}>
      {(stations) => (
        <>
          <SettingsCard
            title={t('settings.stations.sharing_title')}
            description={t('settings.stations.sharing_description')}
          >
            <Toggle
              checked={shared}
              disabled={busy || !sharing}
              label={t('settings.stations.sharing_toggle')}
              hint={t(
                shared ? 'settings.stations.sharing_shared_hint' : 'settings.stations.sharing_local_hint',
              )}
              onChange={share}
            />
            {sharing?.sync_available === false && (
              <p className="settings-note">{t('settings.stations.sharing_needs_sync')}</p>
            )}
            <p className="settings-note">{t('settings.stations.sharing_printers')}</p>
          </SettingsCard>

          <SettingsCard
            title={t('settings.stations.queue_title')}
            description={t('settings.stations.queue_description')}
          >
            <SelectField
              label={t('settings.stations.queue_mode')}
              hint={t('settings.stations.queue_hint')}
              disabled={busy}
              value={stations.find((station) => !station.queue_mode)?.effective_queue_mode ?? 'fifo'}
              options={QUEUE_MODES.map((value) => ({ value, label: t(`settings.stations.queue.${value}`) }))}
              onChange={(mode) => attempt(() => call('stations.queueMode', { mode }), { failed })}
            />
          </SettingsCard>

          <SettingsCard
            title={t('settings.stations.title')}
            description={t('settings.stations.description')}
            action={
              <Button icon={Plus} onClick={() => setEdited('new')}>
                {t('settings.stations.add')}
              </Button>
            }
          >
            {stations.length === 0 && <p className="settings-note">{t('settings.stations.none')}</p>}
            {stations.map((station) => (
              <StationRow
                key={station.id}
                station={station}
                onEdit={() => setEdited(station)}
                onSwitchOff={
                  station.is_active &&
                  stations.filter((other) => other.is_active).length > 1 &&
                  (() => switchOff(station))
                }
              />
            ))}
          </SettingsCard>
          {edited && (
            <StationEditor station={edited === 'new' ? null : edited} onClose={() => setEdited(null)} />
          )}
        </>
      )}
    </Loaded>
  );
}

/**
 * A value of false means that the station may not be switched off, and the row then leaves the
 * button out. The list decides this, because a single row can't know how many others are active.
 */
type RowProps = { station: StationSummary; onEdit: () => void; onSwitchOff: false | (() => void) };

/**
 * Draws one station with its kind, its number of links, its queue mode and its ring.
 */
function StationRow({ station, onEdit, onSwitchOff }: RowProps) {
  const { t } = useT();
  // These are counts, not lists. Waiting tickets are mentioned only when there are some, whereas
  // the other three are shown even at 0.
  const { name, kind, categories, users, printers, waiting } = station;
  // The mode shown is the effective one, so a station that follows the general mode still names
  // the order it works in. The ring's volume appears only if the ring is on.
  return (
    <fieldset className="station-row" aria-label={name}>
      <Icon icon={kind === 'bar' ? Wine : ChefHat} size={20} />
      <div>
        <strong>{dotted(name, !station.is_active && t('settings.stations.switched_off'))}</strong>
        <p className="settings-note">
          {dotted(
            t(`settings.stations.kind.${kind}`),
            t('settings.stations.counts', { categories, users, printers }),
            waiting > 0 && t('settings.stations.waiting', { count: waiting }),
          )}
        </p>
      </div>
      <Tag>{t(`settings.stations.queue.${station.effective_queue_mode}`)}</Tag>
      {station.ring_enabled && (
        <Tag title={t('settings.stations.rings_hint')}>
          <Icon icon={Bell} size={12} /> {percent(station.ring_volume)}
        </Tag>
      )}
      <Button size="sm" onClick={onEdit}>
        {t('common.actions.edit')}
      </Button>
      {onSwitchOff && (
        <Button size="sm" variant="subtle" onClick={onSwitchOff}>
          {t('settings.stations.switch_off')}
        </Button>
      )}
    </fieldset>
  );
}
