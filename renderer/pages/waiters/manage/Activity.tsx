/*
 * Shows log entries as a list that can be narrowed to warnings or errors. The chosen chip decides
 * the arguments of the query, and each row that comes back gets a level tag, a translated event
 * name and one line of facts. That line is built in two steps: the stored detail text is first
 * read into an object, then its known fields are joined with the entry's own columns in a fixed
 * order. Detail that is not JSON still reaches the reader as plain text.
 */
import { ScrollText } from 'lucide-react';
import { useState } from 'react';
import type { WaiterLogEntry } from '../../../../main/services/waiters/records.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { dateTime, dotted, relative } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useLive, useQuery } from '../../../core/queries.ts';
import { storedText } from '../../../core/refusals.ts';
import { Card, Chips, EmptyState, Loaded, Tag } from '../../../kit/index.ts';

/**
 * 'all' is a choice of the chips and no level of an entry, so it is never sent as a filter. Each
 * value also ends a translation key, so a new one needs its own label.
 */
const LEVELS = ['all', 'warn', 'error'] as const;

/** The newest entries of the floor's log. */
export function Activity() {
  const translator = useT();
  const { t, tk } = translator;
  const [level, setLevel] = useState<(typeof LEVELS)[number]>('all');
  // The page size of 100 goes along only without a filter; with one, the service decides how many
  // rows it returns.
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
                    <LevelTag level={entry.level} />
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
                      <small title={factsOf(translator, entry)}>
                        <bdi>{factsOf(translator, entry)}</bdi>
                      </small>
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

/**
 * Takes any string: a level other than 'error' or 'warn' gets the neutral info tag, so an unknown
 * one still shows.
 */
function LevelTag({ level }: { level: string }) {
  const { t } = useT();
  if (level === 'error') return <Tag tone="bad">{t('shell.notifications_panel.level.error')}</Tag>;
  if (level === 'warn') return <Tag tone="warn">{t('shell.notifications_panel.level.warning')}</Tag>;
  return <Tag tone="neutral">{t('shell.notifications_panel.level.info')}</Tag>;
}

/**
 * The fields that factsOf looks for, all optional because each kind of event stores its own few.
 * Nothing checks the stored text against this type.
 */
type Detail = Partial<Record<'mode' | 'role' | 'ticket' | 'station' | 'step', string>> &
  Partial<Record<'title' | 'message' | 'error' | 'reason' | 'device', string | null>> &
  Partial<Record<'items' | 'nudge' | 'nudges' | 'minutes' | 'seconds', number>>;

/** What a manager wants to know of an entry besides its event and person. */
function factsOf({ t, tk }: Translator, entry: WaiterLogEntry): string {
  const { table_name, order_no, detail_tables, detail_people } = entry;
  const detail = readDetail(entry.detail);
  // An entry may carry its count of calls under either name; 'nudge' wins if both are there.
  const calls = detail.nudge ?? detail.nudges;
  // Passes null, undefined and empty text through untouched, so storedText only gets real text.
  // Title and error go through it, while the message is shown as it was stored.
  const say = (text: string | null | undefined) => text && storedText(text);
  return dotted(
    table_name,
    order_no,
    detail_tables,
    detail_people && `${t('restaurant.waiters.to')}: ${detail_people}`,
    detail.mode && tk(`restaurant.waiters.mode.${detail.mode}`, undefined, ''),
    detail.role && tk(`restaurant.waiters.role.${detail.role}`, undefined, ''),
    detail.ticket,
    detail.station,
    detail.items && t('common.items', { count: detail.items }),
    detail.step && tk(`restaurant.waiter.step.${detail.step}`, undefined, ''),
    calls && t('restaurant.kds.nudge.count', { count: calls }),
    detail.minutes && t('restaurant.waiters.minutes', { n: detail.minutes }),
    detail.seconds && t('restaurant.waiters.seconds', { n: detail.seconds }),
    detail.reason && tk(detail.reason, undefined, ''),
    detail.device,
    say(detail.title),
    detail.message,
    say(detail.error),
  );
}

function readDetail(detail: string | null): Detail {
  // Only text that starts with a brace is parsed, so a successful parse always gives an object
  // whose fields can be read. Without this test a stored "null" would parse to null and break
  // factsOf, and a stored "12" would lose its text. A null detail becomes a null message.
  if (!detail?.startsWith('{')) return { message: detail };
  try {
    return JSON.parse(detail) as Detail;
  } catch {
    // Text that starts like an object but does not parse, for instance because it was cut short,
    // is shown whole instead of breaking the list.
    return { message: detail };
  }
}
