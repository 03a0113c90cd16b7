import { useEffect, useSyncExternalStore } from 'react';

import { call } from './calls.ts';
import { dateTime, relative } from './formatting.ts';
import { useT } from './language.ts';

/** The names of all users by id, former ones included. */
let names: ReadonlyMap<number, string> = new Map();
let asking = false;
let askedAt = Number.NEGATIVE_INFINITY;
const listeners = new Set<() => void>();

const ASK_AGAIN_AFTER = 30_000;

function setNames(next: ReadonlyMap<number, string>): void {
  names = next;
  for (const listener of listeners) listener();
}

/** One request serves every name on a page. */
async function askForNames(): Promise<void> {
  if (asking || Date.now() - askedAt < ASK_AGAIN_AFTER) return;
  asking = true;
  askedAt = Date.now();
  try {
    const people = await call('users.names');
    setNames(new Map(people.map((person) => [person.id, person.full_name])));
  } catch {
    // Nobody is signed in yet, for instance.
  } finally {
    asking = false;
  }
}

/** Clears the cache at sign-out, since the next user may see other names. */
export function forgetUserNames(): void {
  askedAt = Number.NEGATIVE_INFINITY;
  setNames(new Map());
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function useUserName(id: number | null | undefined): string | null {
  const name = useSyncExternalStore(subscribe, () => (id ? names.get(id) : undefined));
  useEffect(() => {
    if (id && !name) void askForNames();
  }, [id, name]);
  return name ?? null;
}

/** When a record was made and last changed, and by whom. */
export type Stamped = {
  created_at?: string | null;
  created_by_user_id?: number | null;
  updated_at?: string | null;
  updated_by_user_id?: number | null;
};

/** A timestamp with the name of the user who acted. */
export function When({ at, by }: { at: string; by?: number | null }) {
  const { t } = useT();
  const name = useUserName(by);
  return (
    <>
      <time dateTime={at}>{dateTime(at)}</time>
      {name && <span className="muted"> · {t('common.record.by', { name })}</span>}
    </>
  );
}

/** The "Record" section of a record's details. */
export function RecordStamp({ record }: { record: Stamped }) {
  const { t } = useT();
  const { created_at, created_by_user_id, updated_at, updated_by_user_id } = record;
  if (!created_at) return null;
  const changed = updated_at && (updated_at !== created_at || updated_by_user_id !== created_by_user_id);
  return (
    <section className="record-stamp">
      <h3>{t('common.record.title')}</h3>
      <dl>
        <dt>{t('common.record.created')}</dt>
        <dd>
          <When at={created_at} by={created_by_user_id} />
        </dd>
        {changed && (
          <>
            <dt>{t('common.record.updated')}</dt>
            <dd>
              <When at={updated_at} by={updated_by_user_id} />
            </dd>
          </>
        )}
      </dl>
    </section>
  );
}

/** For a list: when the record last changed, and by whom. */
export function StampCell({ record }: { record: Stamped }) {
  const { t } = useT();
  const at = record.updated_at || record.created_at;
  const name = useUserName(record.updated_by_user_id ?? record.created_by_user_id);
  if (!at) return <span className="muted">—</span>;
  return (
    <span className="stamp-cell" title={dateTime(at)}>
      {relative(at)}
      {name && <small className="muted">{t('common.record.by', { name })}</small>}
    </span>
  );
}
