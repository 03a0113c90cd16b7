/*
 * Draws two calendar views of the insights: how the current month compares with the last one, and
 * which weekdays and hours sell best. Each takes its own section of the insights and draws nothing
 * when that section is missing. The figures arrive already computed; the code here chooses
 * wording, colours and which notes to leave out.
 */
import type { DashboardInsights } from '../../../../main/services/insights/records.ts';
import { money } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { BarList, ColumnChart, hourName, intl, TitledCard, weekdayName } from '../../../kit/index.ts';

export function MonthAhead({ insights: { month } }: { insights: DashboardInsights }) {
  const translator = useT();
  const { t } = translator;
  if (!month) return null;
  // Null means there is no comparison to make, and the note is left out. Otherwise the sign
  // becomes a word: -12 reads as down 12, and 0 counts as up.
  const change = month.projected_change;
  // The 15th is used because the date is read as midnight UTC. A local time zone can move it by a
  // day, but never into another month, as it could with the 1st.
  const title = t('dashboard.month.so_far', {
    month: intl(translator, { month: 'long' }).format(new Date(`${month.month}-15`)),
  });
  // Gives a bar its value and its printed text from the same number, so the two cannot drift
  // apart.
  const amount = (value: number) => ({ value, text: money(value) });
  return (
    <TitledCard
      className="dashboard-month"
      title={title}
      sub={t('dashboard.month.pace', { rate: money(month.run_rate), count: month.days_left })}
    >
      <BarList
        label={title}
        bars={[
          {
            label: t('dashboard.month.taken'),
            ...amount(month.to_date),
            note:
              month.last_month_to_date !== 0 &&
              t('dashboard.month.same_point', { amount: money(month.last_month_to_date) }),
          },
          {
            label: t('dashboard.month.heading_for'),
            ...amount(month.projected),
            colour: 2,
            note:
              change !== null &&
              t('dashboard.month.on_last_month', {
                direction: change >= 0 ? 'up' : 'down',
                percent: Math.abs(change),
              }),
          },
          { label: t('dashboard.month.last_month'), ...amount(month.last_month), colour: 'ink-3' },
        ]}
      />
    </TitledCard>
  );
}

export function Rhythm({ insights: { rhythm } }: { insights: DashboardInsights }) {
  const translator = useT();
  const { t } = translator;
  if (!rhythm) return null;
  // These names stay falsy when the insights have no such day or hour, and summary() below picks
  // its sentence by that.
  const day = rhythm.best_day && weekdayName(translator, rhythm.best_day);
  const worst = rhythm.worst_day && weekdayName(translator, rhythm.worst_day);
  const hour = rhythm.peak_hour && hourName(translator, rhythm.peak_hour.label);
  const hours = rhythm.hours.map((entry) => ({ ...entry, label: hourName(translator, entry.label) }));

  // Picks one of six complete sentences, since joined fragments would not translate well. Without
  // a best day the worst day is ignored; with a best day and a peak hour but no worst day, the
  // result is best_peak.
  function summary(): string {
    if (!day) return hour ? t('dashboard.rhythm.none_peak', { hour }) : t('dashboard.rhythm.none');
    if (!worst)
      return hour ? t('dashboard.rhythm.best_peak', { day, hour }) : t('dashboard.rhythm.best', { day });
    return hour
      ? t('dashboard.rhythm.best_worst_peak', { day, worst, hour })
      : t('dashboard.rhythm.best_worst', { day, worst });
  }

  // The best weekday is found by comparing the raw day, not its translated name, and gets colour 1
  // where the others get 3. Inside that map, day hides the translated name of the same name above.
  // Under the hours only the first and last labels are printed, and a single hour is labelled
  // once. The length check makes reading the first entry sound.
  return (
    <TitledCard title={t('dashboard.rhythm.title')} sub={summary()}>
      <ColumnChart
        label={t('dashboard.rhythm.by_weekday')}
        height={72}
        least={3}
        columns={rhythm.weekdays.map(({ day, average }) => ({
          value: average,
          text: t('dashboard.rhythm.day_average', {
            day: weekdayName(translator, day),
            amount: money(average),
          }),
          label: weekdayName(translator, day, 'short'),
          colour: day === rhythm.best_day ? 1 : 3,
        }))}
      />
      {hours.length > 0 && (
        <div className="dashboard-lines">
          <h3>{t('dashboard.rhythm.by_hour_title')}</h3>
          <ColumnChart
            label={t('dashboard.rhythm.by_hour')}
            height={40}
            least={6}
            colour={2}
            faded
            dir="ltr"
            columns={hours.map(({ label, total, share }) => ({
              value: total,
              text: t('dashboard.rhythm.hour_share', { hour: label, share }),
            }))}
          />
          <p className="dashboard-axis" dir="ltr">
            <bdi>{hours[0]!.label}</bdi>
            {hours.length > 1 && <bdi>{hours.at(-1)!.label}</bdi>}
          </p>
        </div>
      )}
    </TitledCard>
  );
}
