/*
 * Checks the permission for the kind of stock document, then whether this user may see that one,
 * and only then stores its custom fields with an audit entry.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { requireRow } from '../../db/rows.ts';
import { AppError } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { may } from '../../may.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import { assertVisible } from '../users/visibility.ts';

/**
 * The keys are table names as well: `kind` picks the entry here and also the table that the row is
 * read from, so a key can't be renamed alone.
 */
const DOCUMENTS = {
  stock_transfers: {
    permission: 'inventory.transfer',
    entity: 'stock_transfer',
    missing: 'errors.missing.transfer',
  },
  stock_counts: {
    permission: 'inventory.count',
    entity: 'stock_count',
    missing: 'errors.missing.stock_count',
  },
} as const;

/** Changes only the custom fields of a transfer or a count, whatever its status. */
export function saveStockDocumentCustomFields(
  ctx: ServiceContext,
  { kind, id, custom_fields }: ChannelData<'inventory.saveDocumentCustomFields'>,
): void {
  const { permission, entity, missing } = DOCUMENTS[kind];
  if (!may(ctx, permission)) {
    throw new AppError('forbidden', msg('errors.permission'), { permission }, 403);
  }
  // In one transaction, so that no values stay without their audit entry if a later step throws.
  ctx.db.transaction(() => {
    // The row is read for its `user_id` alone; its status isn't looked at.
    assertVisible(ctx, 'stock', requireRow(ctx, kind, id, msg(missing)).user_id);
    saveValuesForId(ctx, kind, id, custom_fields, { creating: false });
    audit(ctx, 'custom_fields.updated', entity, id);
  });
}
