/*
 * Lists, restores and permanently removes records that are marked as deleted by a date in
 * deleted_at. Restoring and purging first match the requested entity against PURGEABLE, then read
 * the row inside a transaction and refuse one that isn't deleted. Restoring clears the date, while
 * purging removes the row and what hangs on it. Both leave an audit entry in the same transaction,
 * so a failure undoes the entry as well.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import type { ServiceContext } from '../../context.ts';
import { updateRow } from '../../db/rows.ts';
import { AppError, invalid, notFound, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { unlinkProducts } from '../catalogue/lists.ts';
import { dropAnswers, sendAnswers } from '../customFields/lifecycle.ts';
import type { DeletedRecord } from './records.ts';

/** The kinds of records in the recycle bin. A table name from a request reaches SQL only through this list. */
const PURGEABLE = [
  { table: 'products', label: 'Product', missing: 'errors.missing.product' },
  { table: 'categories', label: 'Category', missing: 'errors.missing.category' },
  { table: 'brands', label: 'Brand', missing: 'errors.missing.brand' },
  { table: 'customers', label: 'Customer', missing: 'errors.missing.customer' },
  { table: 'suppliers', label: 'Supplier', missing: 'errors.missing.supplier' },
  { table: 'promotions', label: 'Promotion', missing: 'errors.missing.promotion' },
] as const;

type PurgeableKind = (typeof PURGEABLE)[number];

/**
 * Holds for each table by itself, so a list of all six kinds can have up to 1200 entries.
 */
const LISTED_PER_KIND = 200;
/**
 * Counted after trimming, so spaces can't fill up a short reason.
 */
const SHORTEST_REASON = 3;

/** Newest deletion first. */
export function listDeleted(
  { db }: ServiceContext,
  { entity }: ChannelData<'records.deleted'>,
): DeletedRecord[] {
  // Without an entity all kinds are read; an unknown one matches none and gives an empty list.
  // Each query sorts only its own table, hence the sort over the joined result at the end.
  return PURGEABLE.filter(({ table }) => !entity || table === entity)
    .flatMap(({ table, label }) =>
      db
        .prepare<DeletedRecord>(
          `SELECT ? AS entity, ? AS label, id, name, deleted_at FROM ${table}
           WHERE deleted_at IS NOT NULL ORDER BY deleted_at DESC LIMIT ?`,
        )
        .all(table, label, LISTED_PER_KIND),
    )
    .sort((a, b) => Date.parse(b.deleted_at) - Date.parse(a.deleted_at));
}

/** What a deletion switches off and no form switches on again. */
const SWITCHED_ON: ReadonlySet<string> = new Set(['customers', 'suppliers']);

/** A product stays inactive until somebody switches it on in its form; whatever has no such switch is back in use. */
export function restoreRecord(ctx: ServiceContext, { entity, id }: ChannelData<'records.restore'>): void {
  const kind = PURGEABLE.find(({ table }) => table === entity);
  if (!kind) throw invalid(msg('errors.recycle.kind_record_cannot_restored'));
  ctx.db.transaction(() => {
    const { name, deleted_at } = storedRecord(ctx, kind, id);
    if (!deleted_at) throw invalid(msg('errors.recycle.meta_label_not_deleted', { meta_label: kind.label }));
    // For other kinds the condition is false, and spreading false adds no field, so is_active
    // keeps its stored value.
    updateRow(ctx, kind.table, id, {
      deleted_at: null,
      ...(SWITCHED_ON.has(entity) && { is_active: true }),
    });
    // Runs after the row is back in use, within the same transaction.
    sendAnswers(ctx, kind.table, id);
    audit(ctx, `${kind.table}.restored`, kind.table, id, null, { name });
  });
}

/** Removes the row from this device only. The audit entry keeps the whole record. */
export function purgeRecord(ctx: ServiceContext, { entity, id, reason }: ChannelData<'records.purge'>): void {
  const { permissions, is_super_admin } = requireUser(ctx);
  // The channel itself opens with a weaker permission, so this check is what keeps other users
  // from purging. It comes before anything is read, and a refused user doesn't learn whether the
  // record exists.
  if (!hasPermission(permissions, 'record.purge', is_super_admin)) {
    throw new AppError('forbidden', msg('errors.recycle.only_super_admin_someone_granted'), undefined, 403);
  }
  if (reason.trim().length < SHORTEST_REASON)
    throw invalid(msg('errors.recycle.give_reason_permanently_deleting'));
  const kind = PURGEABLE.find(({ table }) => table === entity);
  if (!kind) throw invalid(msg('errors.recycle.kind_record_cannot_permanently_deleted'));
  const label = { meta_label: kind.label };
  ctx.db.transaction(() => {
    const record = storedRecord(ctx, kind, id);
    if (!record.deleted_at) throw invalid(msg('errors.recycle.meta_label_must_deleted_before', label));
    // Has to come before the removal, as the record read above is the only copy once the row is
    // gone. If the DELETE fails, the transaction takes this entry back.
    audit(ctx, `${kind.table}.purged`, kind.table, id, record, { reason: reason.trim() });
    // Custom field answers and links from products go first, so that they neither outlive the row
    // nor block its removal.
    dropAnswers(ctx, kind.table, id);
    unlinkProducts(ctx, kind.table, id);
    try {
      ctx.db.prepare(`DELETE FROM ${kind.table} WHERE id = ?`).run(id);
    } catch (error) {
      // Only a row that others still refer to gets the readable message; any other database error
      // passes through unchanged. Both leave the transaction by throwing, which brings the answers
      // and links back.
      if (!String(error).includes('FOREIGN KEY constraint failed')) throw error;
      throw invalid(msg('errors.recycle.meta_label_still_referenced_other_records', label));
    }
  });
}

/**
 * Selects all columns although the type names only two, because the purge writes the whole row to
 * the audit log. A missing row raises the kind's own "missing" message.
 */
function storedRecord({ db }: ServiceContext, { table, missing }: PurgeableKind, id: number) {
  const record = db
    .prepare<{ name: string; deleted_at: string | null }>(`SELECT * FROM ${table} WHERE id = ?`)
    .get(id);
  if (!record) throw notFound(msg(missing));
  return record;
}
