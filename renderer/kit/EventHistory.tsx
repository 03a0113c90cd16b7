import type { ReactNode } from 'react';
import type { StatusTone } from '../../shared/statuses.ts';
import { dateTime } from '../core/formatting.ts';
import './eventHistory.css';

export type HistoryEvent = {
  key: string | number;
  /** What happened. */
  title: ReactNode;
  /** A stored moment; none for a step that is still to come. */
  at?: string | null;
  by?: string | null;
  /** A remark, a photo or a button under it. */
  note?: ReactNode;
  tone?: StatusTone;
};

export type EventHistoryProps = {
  label: string;
  /** Shown in this order. */
  events: readonly HistoryEvent[];
  /** Shown when there are none. */
  empty?: string;
};

/** What happened to a record, who did it and when. */
export function EventHistory({ label, events, empty }: EventHistoryProps) {
  if (events.length === 0) return empty ? <p className="muted">{empty}</p> : null;
  return (
    <ol className="event-history" aria-label={label}>
      {events.map(({ key, title, at, by, note, tone }) => (
        <li key={key} data-tone={tone}>
          <strong>{title}</strong>
          <small>
            {by && <bdi>{by}</bdi>}
            {by && at && ' · '}
            {at && (
              <time dateTime={at} dir="auto">
                {dateTime(at)}
              </time>
            )}
          </small>
          {note && <div>{note}</div>}
        </li>
      ))}
    </ol>
  );
}
