/*
 * Draws the card for one trade family from a section the service has already composed: figures on
 * top, then any number of captioned lists. Titles and labels are looked up under the family's own
 * keys, while row texts go through said. Both ways fall back on the text that came with the
 * section.
 */
import type { DashboardInsights } from '../../../../main/services/insights/records.ts';
import { useT } from '../../../core/language.ts';
import { TitledCard } from '../../../kit/index.ts';
import { Figures, Line, Lines } from '../parts.tsx';
import { said, show } from '../words.ts';

export function TradeSection({ insights: { section } }: { insights: DashboardInsights }) {
  const t = useT();
  // One list with a single row is enough to keep the card; it goes only when there are no stats
  // and each list is empty.
  if (!section || (section.stats.length === 0 && section.lists.every(({ rows }) => rows.length === 0)))
    return null;
  const text = (key: string, english: string) =>
    t.tk(`dashboard.family.${section.family}.${key}`, undefined, english);
  return (
    <TitledCard className="dashboard-trade" title={text('title', section.title)}>
      <Figures
        items={section.stats.map(({ key, label, value, format, hint, hint_msg }) => ({
          label: text(`stat.${key}`, label),
          value: show(value, format),
          note: hint && said(t, hint_msg, hint),
        }))}
      />
      {section.lists.map(({ key, title, rows }) => (
        <Lines key={key} caption={text(`list.${key}`, title)}>
          {rows.map((row, place) => (
            <Line key={place} name={said(t, row.label_msg, row.label)}>
              <span>
                <strong className="num">{said(t, row.value_msg, row.value)}</strong>
                {row.hint && <small>{said(t, row.hint_msg, row.hint)}</small>}
              </span>
            </Line>
          ))}
        </Lines>
      ))}
    </TitledCard>
  );
}
