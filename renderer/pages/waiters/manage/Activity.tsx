import { ScrollText } from 'lucide-react';
import { useState } from 'react';
import { dateTime, relative } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useLive, useQuery } from '../../../core/queries.ts';
import { Card, Chips, EmptyState, Loaded, Tag } from '../../../kit/index.ts';

const LEVELS = ['all', 'warn', 'error'] as const;

/** The newest entries of the floor's log. */
export function Activity() {
  const { t, tk } = useT();
  const [level, setLevel] = useState<(typeof LEVELS)[number]>('all');
  const query = useQuery('waiters.log', level === 'all' ? { pageSize: 100 } : { level });
  useLive(query.revalidate, { everyMs: 30_000, onChange: false });
  return (
    <>
      <Chips
        aria-label={t('restaurant.waiters.level')}
        options={LEVELS.map((value) => ({ value, label: t(`restaurant.waiters.level.${value}`) }))}
        value={level}
        onChange={setLevel}
      />
      <Loaded query={query}>
        {({ rows }) =>
          rows.length === 0 ? (
            <EmptyState icon={ScrollText} title={t('restaurant.waiters.no_activity')} />
          ) : (
            <Card>
              <ul className="waiters-lines waiters-log">
                {rows.map((entry) => (
                  <li key={entry.id}>
                    <Tag tone={entry.level === 'error' ? 'bad' : entry.level === 'warn' ? 'warn' : 'neutral'}>
                      {entry.level}
                    </Tag>
                    <div>
                      <span>
                        <strong>
                          {tk(
                            `restaurant.waiters.event.${entry.event.replace('.', '_')}`,
                            undefined,
                            entry.event,
                          )}
                        </strong>
                        {entry.full_name && ` · ${entry.full_name}`}
                      </span>
                      {entry.detail && (
                        <small title={entry.detail}>
                          <bdi>{detailText(entry.detail)}</bdi>
                        </small>
                      )}
                    </div>
                    <small title={dateTime(entry.created_at)}>{relative(entry.created_at)}</small>
                  </li>
                ))}
              </ul>
            </Card>
          )
        }
      </Loaded>
    </>
  );
}

/** Stored JSON as "ticket: KT-7 · nudges: 2", without its empty values. Any other text stays as it is. */
function detailText(detail: string): string {
  if (!detail.startsWith('{')) return detail;
  try {
    return Object.entries(JSON.parse(detail))
      .filter(([, value]) => String(value ?? '') !== '')
      .map(([name, value]) => `${name}: ${value}`)
      .join(' · ');
  } catch {
    return detail;
  }
}
