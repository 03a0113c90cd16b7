import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver, SqlRow } from '../../db/driver.ts';
import { updateRow } from '../../db/rows.ts';
import { audit } from '../audit/audit.ts';
import type { SyncChange } from '../cloud/wire.ts';
import { isPayment, type Payments, reportRecordedTwice } from '../receivables/recordedTwice.ts';
import type { Pass } from './pass.ts';
import { settleNoted } from './settleNoted.ts';
import { MADE_APART, readState, writeState } from './state.ts';

/** What two computers make by the same name, or record by the same reference, is one record. */
const TABLES = ['products', 'categories', 'brands', 'units'] as const;
type MadeApart = (typeof TABLES)[number];

const isOne = (table: string): table is MadeApart => (TABLES as readonly string[]).includes(table);

/**
 * Notes a payment that two computers recorded, and goods or a list entry that one computer has deleted while another, which
 * knew nothing of it, made it too. Until they have heard of each other, each copy has the time at which its own computer
 * made it.
 */
export function noteMadeApart(
  db: NodeSqliteDriver,
  local: SqlRow & { id: number },
  { entity, operation, payload }: SyncChange,
): void {
  if (typeof payload.created_at !== 'string' || payload.created_at === local.created_at) return;
  const isDeleted = operation === 'delete' || Boolean(payload.deleted_at);
  if (!isPayment(entity) && !(isOne(entity) && isDeleted !== Boolean(local.deleted_at))) return;
  const first = payload.created_at < String(local.created_at) ? payload : local;
  writeState(db, `${MADE_APART}${entity}:${local.id}`, String(first.device_id ?? ''));
}

export function settleMadeApart(pass: Pass): Promise<void> {
  return settleNoted(pass, MADE_APART, (names, changed) => {
    for (const name of names) {
      const [table, id] = name.split(':') as [MadeApart | Payments, string];
      if (isPayment(table))
        reportRecordedTwice(pass.ctx, table, Number(id), readState(pass.ctx.db, MADE_APART + name) ?? '');
      else if (bringBack(pass.ctx, table, Number(id))) changed.add(table);
    }
  });
}

/** Whoever deleted such a record meant their own, so it comes back, unless there is another one of its name by now. */
function bringBack(ctx: ServiceContext, table: MadeApart, id: number): boolean {
  const deleted = ctx.db
    .prepare<{ name: string }>(
      `SELECT name FROM ${table} d WHERE id = ? AND deleted_at IS NOT NULL
         AND NOT EXISTS (SELECT 1 FROM ${table} WHERE name = d.name COLLATE NOCASE AND deleted_at IS NULL)`,
    )
    .get(id);
  if (!deleted) return false;
  updateRow(ctx, table, id, { deleted_at: null, ...(table === 'products' && { is_active: true }) });
  audit(ctx, `${table}.restored`, table, id, null, deleted);
  return true;
}
