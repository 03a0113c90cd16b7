/*
 * Lists the latest events of one online store, with chips to narrow them to warnings or errors.
 * The chosen level becomes part of the query, so the filtering is done by the answering side,
 * apart from `api.call` events, which are dropped here.
 */
import { useState } from 'react';

import { dateTime, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { Badge, Chips } from '../../kit/index.ts';
import { useSyncRefresh } from './useSyncRefresh.ts';

/**
 * Typed as constants so that each tone keeps its literal type for the badge.
 */
const LEVEL_TONE = { info: 'ok', warn: 'warn', error: 'bad' } as const;

export function Activity({ id }: { id: number }) {
  const { t } = useT();
  // The empty string stands for all levels.
  const [level, setLevel] = useState<'' | 'warn' | 'error'>('');
  // With no level chosen, the spread of an empty string adds no key, and the query carries no
  // filter.
  const log = useQuery('woo.events', { id, limit: 150, ...(level && { level }) }, { keepPrevious: true });
  useSyncRefresh(log.revalidate, 10_000);
  // Dropped after the limit of 150 has been applied, so fewer lines may be shown. `lines` stays
  // undefined until data arrives, which keeps the note about an empty log from showing too early.
  const lines = log.data?.filter(({ event }) => event !== 'api.call');
  return (
    <>
      <Chips
        value={level}
        onChange={setLevel}
        options={[
          { value: '', label: t('settings.online_store.activity.everything') },
          { value: 'warn', label: t('settings.online_store.activity.warnings') },
          { value: 'error', label: t('settings.online_store.activity.errors') },
        ]}
      />
      {lines?.length === 0 && <p className="settings-note">{t('settings.online_store.activity.empty')}</p>}
      <ul className="store-activity">
        {lines?.map((line) => (
          <li key={line.id}>
            <Badge tone={LEVEL_TONE[line.level]}>{t(`settings.online_store.level.${line.level}`)}</Badge>
            <div>
              <bdi>{storedText(line.message)}</bdi>
              <p className="settings-note">
                {dateTime(line.created_at)}
                {line.duration_ms !== null && (
                  <>
                    {' · '}
                    <bdi>{number(line.duration_ms)} ms</bdi>
                  </>
                )}
              </p>
            </div>
          </li>
        ))}
      </ul>
    </>
  );
}
