import type { ServiceContext } from '../../context.ts';

/** After a reset of the catalogue alone, the sample customers and suppliers are still there. */
export function knownContact(
  { db }: ServiceContext,
  table: 'customers' | 'suppliers',
  { name, phone }: { name: string; phone: string },
): number | undefined {
  const sql = `SELECT id FROM ${table} WHERE name = ? AND phone = ? AND deleted_at IS NULL`;
  return db.prepare<{ id: number }>(sql).get(name, phone)?.id;
}
