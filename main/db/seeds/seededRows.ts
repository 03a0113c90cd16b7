import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../identities.ts';
import { insertRow, type RowData } from '../rows.ts';

/**
 * The sync columns of a default row that every computer of a business may seed by itself. All copies share one uuid
 * and count as older than any edit, so sync makes them one row and a late seed never undoes a change.
 */
export function seededIdentity(table: string, identity: readonly string[]) {
  return { uuid: identityUuid(table, identity), updated_at: new Date(0).toISOString() };
}

/** Adds a default row and returns its id. Returns null when its name is in use, or it was seeded before. */
export function seedNamedRow<T extends 'categories' | 'label_templates' | 'measurement_templates'>(
  ctx: ServiceContext,
  table: T,
  row: RowData<T> & { name: string },
): number | null {
  const identity = seededIdentity(table, [row.name]);
  const exists = ctx.db
    .prepare(`SELECT 1 FROM ${table} WHERE uuid = ? OR (name = ? COLLATE NOCASE AND deleted_at IS NULL)`)
    .get(identity.uuid, row.name);
  return exists ? null : insertRow(ctx, table, { ...row, ...identity });
}
