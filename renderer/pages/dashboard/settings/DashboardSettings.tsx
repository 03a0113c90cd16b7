/*
 * Edits the dashboard's settings: live refreshing, and the periods people can pick from. Changes
 * gather in one settings form and are sent as a patch under `dashboard`. The layouts of the roles
 * are taken out of that form and edited by RoleLayouts, which stands outside it because it saves
 * by itself.
 */
import { DASHBOARD_PERIODS, type DashboardPeriod } from '../../../../shared/dashboard/settings.ts';
import { useT } from '../../../core/language.ts';
import { SettingsCard, SettingsForm, useSettingsForm } from '../../../features/settings/index.ts';
import { Chip, ChipRow, Field, presetRange, rangeLabel, Select, ToggleField } from '../../../kit/index.ts';
import { useDashboardSettings } from '../hooks.ts';
import { RoleLayouts } from './RoleLayouts.tsx';

const REFRESH_SECONDS = [10, 15, 30, 60, 120, 300, 600, 1800, 3600];

export default function DashboardSettings() {
  const translator = useT();
  const { t } = translator;
  // A patch without the layouts leaves them alone.
  const { layouts: _, ...initial } = useDashboardSettings();
  const form = useSettingsForm({
    initial,
    // The periods are copied, so the patch carries an array of its own and not the one held by the
    // form.
    patch: (values) => ({ dashboard: { ...values, periods: [...values.periods] } }),
  });
  const { live, refresh_seconds, default_period, periods } = form.values;
  // A stored rate that isn't among the usual ones is added so the select can show it: 45 lands
  // between 30 and 60. The Set removes the double when the rate is already listed. The sort
  // compares numbers, since the default one compares text and would put 120 before 15.
  const rates = [...new Set([...REFRESH_SECONDS, refresh_seconds])].sort((a, b) => a - b);
  const nameOf = (period: DashboardPeriod) => rangeLabel(translator, presetRange(period));
  // Filters the full list instead of adding to the current one, so the periods keep the order of
  // DASHBOARD_PERIODS whatever order they were clicked in. Only the changed period takes the new
  // state; the others stay as they are.
  const offering = (changed: DashboardPeriod, offered: boolean) =>
    DASHBOARD_PERIODS.filter((period) => (period === changed ? offered : periods.includes(period)));

  function openOn(value: string) {
    // The options are made from DASHBOARD_PERIODS, so the value is found. The period the dashboard
    // opens on must also be offered, which is why both are set in one step; if it was offered
    // already, the list comes out the same.
    const period = DASHBOARD_PERIODS.find((one) => one === value)!;
    form.set({ default_period: period, periods: offering(period, true) });
  }

  function toggle(period: DashboardPeriod) {
    const next = offering(period, !periods.includes(period));
    // Switching off the last period is ignored, so at least one stays on offer. The chip of the
    // default period is disabled as well, which keeps the default among those offered.
    if (next.length > 0) form.set({ periods: next });
  }

  // A rate is worded in minutes only when it divides evenly by 60: 300 becomes 5 minutes, while a
  // stored 90 stays 90 seconds. The rate and the two toggles after it are locked while live is
  // off, but keep their values.
  return (
    <>
      <SettingsForm form={form}>
        <SettingsCard
          title={t('settings.dashboard.live_title')}
          description={t('settings.dashboard.live_description')}
        >
          <ToggleField
            {...form.field('live')}
            label={t('settings.dashboard.live')}
            hint={t('settings.dashboard.live_hint')}
          />
          <Field label={t('settings.dashboard.how_often')} hint={t('settings.dashboard.how_often_hint')}>
            <Select
              value={refresh_seconds}
              disabled={!live}
              onChange={({ target }) => form.set({ refresh_seconds: Number(target.value) })}
            >
              {rates.map((seconds) => (
                <option key={seconds} value={seconds}>
                  {seconds % 60
                    ? t('settings.dashboard.every_seconds', { count: seconds })
                    : t('settings.dashboard.every_minutes', { count: seconds / 60 })}
                </option>
              ))}
            </Select>
          </Field>
          <ToggleField
            {...form.field('on_change')}
            disabled={!live}
            label={t('settings.dashboard.on_change')}
            hint={t('settings.dashboard.on_change_hint')}
          />
          <ToggleField
            {...form.field('pause_when_hidden')}
            disabled={!live}
            label={t('settings.dashboard.pause_hidden')}
            hint={t('settings.dashboard.pause_hidden_hint')}
          />
        </SettingsCard>
        <SettingsCard
          title={t('settings.dashboard.periods_title')}
          description={t('settings.dashboard.periods_description')}
          form={form}
        >
          <Field label={t('settings.dashboard.opens_on')}>
            <Select value={default_period} onChange={({ target }) => openOn(target.value)}>
              {DASHBOARD_PERIODS.map((period) => (
                <option key={period} value={period}>
                  {nameOf(period)}
                </option>
              ))}
            </Select>
          </Field>
          <Field label={t('settings.dashboard.offered')}>
            <ChipRow>
              {DASHBOARD_PERIODS.map((period) => (
                <Chip
                  key={period}
                  pressed={periods.includes(period)}
                  disabled={period === default_period}
                  title={
                    period === default_period ? t('settings.dashboard.default_always_offered') : undefined
                  }
                  onClick={() => toggle(period)}
                >
                  {nameOf(period)}
                </Chip>
              ))}
            </ChipRow>
          </Field>
          <ToggleField {...form.field('allow_custom')} label={t('settings.dashboard.allow_custom')} />
        </SettingsCard>
      </SettingsForm>
      <RoleLayouts />
    </>
  );
}
