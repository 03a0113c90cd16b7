/*
 * Shows a chosen set of pulse metrics as tiles, each with its value and, beneath it, how it moved
 * against the earlier period. Delta words that movement and leaves the arrow and colour to Trend.
 */
import { Minus } from 'lucide-react';
import type { DashboardInsights, PulseMetric } from '../../../../main/services/insights/records.ts';
import { percent } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Icon, Stat } from '../../../kit/index.ts';
import { Trend } from '../parts.tsx';
import { show } from '../words.ts';

/**
 * This list only filters. The tiles keep the order of insights.pulse, so moving a key here changes
 * nothing on the screen.
 */
const SHOWN = ['basket', 'items_per_basket', 'margin', 'net', 'customers', 'discounts'];

export function Pulse({ insights }: { insights: DashboardInsights }) {
  const { t, tk } = useT();
  const metrics = insights.pulse.filter(({ key }) => SHOWN.includes(key));
  if (metrics.length === 0) return null;
  return (
    <ul className="dashboard-pulse" data-count={metrics.length} aria-label={t('dashboard.pulse.label')}>
      {metrics.map((metric) => (
        <li key={metric.key}>
          <Stat
            label={tk(`dashboard.metric.${metric.key}`, undefined, metric.label)}
            value={show(metric.value, metric.format)}
            foot={<Delta metric={metric} />}
          />
        </li>
      ))}
    </ul>
  );
}

function Delta({ metric: { change, better, previous, format } }: { metric: PulseMetric }) {
  const { t } = useT();
  if (change === null) return t('dashboard.delta.no_earlier');
  if (change === 0) {
    return (
      <span className="dashboard-trend">
        <Icon icon={Minus} size={15} />
        {t('dashboard.delta.same')}
      </span>
    );
  }
  // Good means the metric moved the way it should. When lower is better, a fall gives up = false
  // and better === 'up' = false; the two match, so it counts as good. The arrow shows the
  // direction, so the percentage is drawn without its sign.
  const up = change > 0;
  return (
    <>
      <Trend up={up} good={up === (better === 'up')}>
        {percent(Math.abs(change))}
      </Trend>{' '}
      {t('dashboard.delta.vs', { value: show(previous, format) })}
    </>
  );
}
