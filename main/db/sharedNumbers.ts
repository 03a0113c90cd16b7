import { mayBePrintedAs } from '../../shared/business/numbering.ts';
import type { NodeSqliteDriver } from './driver.ts';

/**
 * The documents that were printed with the number which another one has kept, since two computers gave it out while they
 * worked apart.
 */
export function printedWithNumberOf(
  db: NodeSqliteDriver,
  { table, column }: { table: 'sales' | 'atelier_orders'; column: string },
  number: string,
): { id: number; number: string }[] {
  return db
    .prepare<{ id: number; number: string }>(
      `SELECT id, ${column} AS number FROM ${table}
       WHERE ${column} COLLATE NOCASE > ? AND ${column} COLLATE NOCASE < ? AND deleted_at IS NULL ORDER BY id`,
    )
    .all(`${number}-`, `${number}.`)
    .filter((document) => mayBePrintedAs(document.number, number));
}
