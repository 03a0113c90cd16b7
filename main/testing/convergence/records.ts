import type { NodeSqliteDriver, SqlRow } from '../../db/driver.ts';
import { addLinkUuids, linksOf } from '../../db/links.ts';
import { entityShared, SYNC_ENTITIES } from '../../db/syncEntities.ts';

/** Every synced record by table and uuid, with its child rows, and with uuids in place of local ids. */
export function syncedRecords(db: NodeSqliteDriver, localColumns: ReadonlySet<string>): Map<string, unknown> {
  function portable(table: string, row: SqlRow, parentKey = 'id'): Record<string, unknown> {
    const fields: Record<string, unknown> = { ...addLinkUuids(db, table, row) };
    for (const { column, uuidField } of linksOf(db, table, row)) {
      if (localColumns.has(`${table}.${column}`)) delete fields[uuidField];
      // An id that names no row stays, and shows as a difference.
      if (row[column] === null || fields[uuidField]) delete fields[column];
    }
    for (const column of Object.keys(row)) if (localColumns.has(`${table}.${column}`)) delete fields[column];
    for (const column of ['id', parentKey, 'sync_status', 'server_version']) delete fields[column];
    // Other computers note when the server heard of a deletion.
    return { ...fields, deleted_at: Boolean(row.deleted_at) };
  }

  const records = new Map<string, unknown>();
  for (const { table, children } of SYNC_ENTITIES.filter(({ table }) => entityShared(db, table))) {
    for (const row of db.prepare(`SELECT * FROM ${table}`).all()) {
      const record = portable(table, row);
      for (const child of children.filter(({ table }) => !localColumns.has(table))) {
        const rows = db
          .prepare(`SELECT * FROM ${child.table} WHERE ${child.key} = ? ORDER BY rowid`)
          .all(row.id);
        const lines = rows.map((childRow) => portable(child.table, childRow, child.key));
        // Each computer lists its own additions first.
        if (child.merges || child.grows || child.each)
          lines.sort((a, b) => (JSON.stringify(a) < JSON.stringify(b) ? -1 : 1));
        record[child.as] = lines;
      }
      records.set(`${table} ${row.uuid}`, record);
    }
  }
  return records;
}

export function stockByUuid(db: NodeSqliteDriver): SqlRow[] {
  return db
    .prepare(
      `SELECT p.uuid AS product, v.uuid AS variant, w.uuid AS warehouse, l.quantity FROM inventory_levels l
       JOIN products p ON p.id = l.product_id JOIN warehouses w ON w.id = l.warehouse_id
       LEFT JOIN product_variants v ON v.id = l.variant_id WHERE l.quantity <> 0 ORDER BY 1, 2, 3`,
    )
    .all();
}
