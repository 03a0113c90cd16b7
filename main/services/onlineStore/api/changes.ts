import type { Query, WooClient } from './client.ts';
import type { StoreRecord } from './types.ts';
import { normaliseGmt, secondsBefore, storeTime } from './values.ts';

/** The next pass reads again what the store changed in the last seconds, and may not have shown yet. */
export const OVERLAP_SECONDS = 5;
/** For so long, the next passes look again for a record that the store failed to list. */
const DAY_SECONDS = 86_400;
/** A record that the pass itself changes comes round again. This ends the walk even if one never comes to rest. */
const MOST_VISITS = 3;

export type ChangeWalk<T> = {
  path: string;
  /** What a walk without a cursor is narrowed by. */
  query?: Query;
  /** Of records that the store lists apart. */
  status?: 'trash';
  cursor: string | undefined;
  /** Returns whether it changed records on the store. */
  onPage(records: T[]): Promise<boolean>;
};

/**
 * Walks what the store modified after the cursor, oldest first, and returns the next cursor. A record that changes
 * during the walk moves to the end of the list and the others move up, so the next page number would skip some:
 * each page is asked for by time instead. Page numbers only serve within one second, and for records that a wrong clock has
 * dated ahead: by their time, it would be days before anything else counted as changed.
 */
export async function walkChanges<T extends StoreRecord>(
  client: WooClient,
  walk: ChangeWalk<T>,
): Promise<string | undefined> {
  const { path, query, status, cursor, onPage } = walk;
  const visits = new Map<number, StoreRecord['date_modified_gmt'][]>();
  const isNew = ({ id, date_modified_gmt }: T) => {
    const times = visits.get(id) ?? [];
    if (times.includes(date_modified_gmt) || times.length === MOST_VISITS) return false;
    visits.set(id, [...times, date_modified_gmt]);
    return true;
  };
  let after = cursor ?? '';
  let newest = '';
  let began = '';
  let leftOutAfter: string | undefined;
  for (let page = 1; ; ) {
    const filter = {
      status,
      modified_after: storeTime(after) || null,
      dates_are_gmt: true,
      orderby: 'modified',
      order: 'asc',
    };
    const { items, last, isWhole } = await client.pageInParts<T>(
      path,
      { ...(!cursor && query), ...filter },
      page,
    );
    began ||= client.answeredAt;
    if (cursor && cursor > began) return walkChanges(client, { ...walk, cursor: undefined });
    const changedStore = await onPage(items.filter(isNew));
    newest = latest(newest, ...items.map((item) => normaliseGmt(item.date_modified_gmt) ?? ''));
    if (!isWhole) leftOutAfter ??= after;
    if (last) {
      const reached = earliest(newest, client.answeredAt);
      const next = reached ? latest(cursor ?? '', secondsBefore(reached, OVERLAP_SECONDS)) : cursor;
      if (leftOutAfter === undefined || !next) return next;
      return earliest(next, latest(leftOutAfter, secondsBefore(client.answeredAt, DAY_SECONDS)));
    }
    const next = latest(after, newest && secondsBefore(earliest(newest, began), 1));
    page = next > after || changedStore ? 1 : page + 1;
    after = next;
  }
}

const earliest = (one: string, other: string) => (one < other ? one : other);
export const latest = (...moments: string[]) => moments.toSorted().at(-1) ?? '';
