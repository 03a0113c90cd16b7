import type { NodeSqliteDriver } from '../../../db/driver.ts';
import { allowsNull, linkedAddress, linksOf, localId } from '../../../db/links.ts';
import { type SyncChild, syncEntity } from '../../../db/syncEntities.ts';
import type { SyncChange } from '../../cloud/wire.ts';
import { arrivingChildren } from './children.ts';
import type { Payload } from './shapes.ts';

/** Whether the change, or one of its child rows, cannot be stored without a record that is not here yet. */
export function missingDependency(
  db: NodeSqliteDriver,
  { entity, entity_uuid, payload }: SyncChange,
): boolean {
  if (answeredCategoryId(db, entity, payload) === null || missesLink(db, entity, payload)) return true;
  return (syncEntity(entity)?.children ?? []).some((child) =>
    arrivingChildren(child, payload)?.some(
      (row) => missesLink(db, child.table, row, entity_uuid) || missesRef(db, child, row),
    ),
  );
}

/**
 * A custom field's answer about an expense category names it by its local id. Null while that category is missing,
 * undefined for every other record.
 */
export function answeredCategoryId(
  db: NodeSqliteDriver,
  entity: string,
  payload: Payload,
): number | null | undefined {
  if (entity !== 'custom_field_values' || payload.module !== 'expense_categories') return undefined;
  const uuid = payload.record_key__uuid;
  return typeof uuid === 'string' ? (localId(db, { target: 'expense_categories', uuid }) ?? null) : undefined;
}

/** A row's links to its own record, or to other rows of that, arrive with it. */
function missesLink(db: NodeSqliteDriver, table: string, row: Payload, ownRecord?: string): boolean {
  return linksOf(db, table, row).some((link) => {
    const address = linkedAddress(link, row);
    return (
      address &&
      address.uuid !== ownRecord &&
      isRequired(db, table, link.column) &&
      localId(db, address) === undefined
    );
  });
}

function isRequired(db: NodeSqliteDriver, table: string, column: string): boolean {
  // Without its variant a movement would change the wrong stock level. Its document often arrives after it.
  if (table === 'stock_movements') return column !== 'reference_id';
  return (table === 'accounts' && column === 'parent_id') || !allowsNull(db, table, column);
}

function missesRef(db: NodeSqliteDriver, { refs }: SyncChild, row: Payload): boolean {
  return refs.some(({ table, via, required }) => {
    const uuid = row[via];
    return (
      required &&
      typeof uuid === 'string' &&
      uuid !== '' &&
      localId(db, { target: table, uuid }) === undefined
    );
  });
}
