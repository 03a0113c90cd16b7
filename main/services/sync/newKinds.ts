import type { NodeSqliteDriver } from '../../db/driver.ts';
import { SYNC_ENTITIES } from '../../db/syncEntities.ts';
import { now } from '../../db/time.ts';
import { parseJson } from '../../json.ts';
import { hasStatus } from '../cloud/apiError.ts';
import type { PulledChanges } from '../cloud/wire.ts';
import type { Pass } from './pass.ts';
import { CATCHUP_ENTITIES, readState, writeState } from './state.ts';

/**
 * The sync server is another party's program, and may not know the newest kinds of record. What it refuses of them
 * waits for a day, what it fails with for ten minutes, and neither holds up anything else.
 */

const NEW_KINDS: ReadonlySet<string> = new Set(
  SYNC_ENTITIES.filter(({ isNew }) => isNew).map(({ table }) => table),
);
const UNKNOWN_UNTIL = 'new_kind_unknown_until:';
const MINUTE = 60_000;
const DAY = 24 * 60 * MINUTE;

export const isNewKind = (entity: string) => NEW_KINDS.has(entity);

/** When to offer the server again what it refused. */
export const tomorrow = () => new Date(Date.now() + DAY).toISOString();

/** When to offer it what it has failed with, perhaps for another reason. */
export const soon = () => new Date(Date.now() + 10 * MINUTE).toISOString();

export function isUnknown(db: NodeSqliteDriver, entity: string): boolean {
  return isNewKind(entity) && (readState(db, UNKNOWN_UNTIL + entity) ?? '') > now();
}

export const mayBeUnknown = (error: unknown) => hasStatus(error, 400, 404, 422, 500);

/** Asks for a page without the kinds that the server doesn't know. They are read from the beginning once it does. */
export async function pullKnownKinds(
  { ctx: { db }, client, write }: Pass,
  cursor: string | null,
  entities: readonly string[],
): Promise<PulledChanges> {
  const wanted = entities.filter((entity) => !isUnknown(db, entity));
  try {
    return await client.pullChanges(cursor, wanted);
  } catch (error) {
    if (!mayBeUnknown(error)) throw error;
    const unknownUntil = new Map<string, string>();
    for (const entity of wanted.filter(isNewKind))
      await client.pullChanges(cursor, [entity]).catch((refusal) => {
        if (!mayBeUnknown(refusal)) throw refusal;
        unknownUntil.set(entity, hasStatus(refusal, 500) ? soon() : tomorrow());
      });
    if (unknownUntil.size === 0) throw error;
    const known = wanted.filter((entity) => !unknownUntil.has(entity));
    const nothing = { changes: [], cursor: null, has_more: false };
    const page = known.length > 0 ? await client.pullChanges(cursor, known) : nothing;
    write(() => {
      const listed = parseJson(readState(db, CATCHUP_ENTITIES));
      const later = new Set([...(Array.isArray(listed) ? listed : []), ...unknownUntil.keys()]);
      writeState(db, CATCHUP_ENTITIES, JSON.stringify([...later]));
      for (const [entity, until] of unknownUntil) writeState(db, UNKNOWN_UNTIL + entity, until);
    });
    return page;
  }
}
