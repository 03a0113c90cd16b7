/*
 * Lists the looks of the lookbook and stores changes to them. One write call covers adding,
 * changing and removing, chosen by the id and the remove flag, and runs in a transaction together
 * with its audit entry. A removed look keeps its row with deleted_at set, which the list leaves
 * out.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { insertRow, requireRow, updateRow } from '../../db/rows.ts';
import { now } from '../../db/time.ts';
import { invalid, requireUser } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import type { Look } from './records.ts';

/**
 * With all set, the bound 1 makes the OR true, so private looks come too; with 0 a look needs
 * is_public = 1.
 */
export function listLookbook(ctx: ServiceContext, all = false): Look[] {
  return ctx.db
    .prepare<Look>(
      'SELECT * FROM lookbook_items WHERE deleted_at IS NULL AND (is_public = 1 OR ?) ORDER BY id DESC',
    )
    .all(Number(all));
}

/** Adds a look, writes the whole of a stored one, or removes it. */
export function saveLookbookItem(ctx: ServiceContext, input: ChannelData<'rtw.saveLook'>): number {
  requireUser(ctx);
  const { id } = input;
  return ctx.db.transaction(() => {
    if (id) requireRow(ctx, 'lookbook_items', id, msg('errors.missing.look'));
    if (id && input.remove) {
      updateRow(ctx, 'lookbook_items', id, { deleted_at: now() });
      audit(ctx, 'lookbook.removed', 'lookbook_item', id);
      return id;
    }
    // A price left out becomes 0 and anything but false makes the look public, so earlier values
    // are not kept.
    const fields = {
      title: input.title.trim(),
      garment_type: input.garment_type?.trim() || null,
      description: input.description?.trim() || null,
      image_path: input.image_path || null,
      price_from: input.price_from ?? 0,
      is_public: input.is_public !== false,
    };
    if (!fields.title) throw invalid(msg('errors.rtw.give_look_name'));
    if (id) updateRow(ctx, 'lookbook_items', id, fields);
    const savedId = id ?? insertRow(ctx, 'lookbook_items', fields);
    audit(ctx, id ? 'lookbook.updated' : 'lookbook.added', 'lookbook_item', savedId, null, fields);
    return savedId;
  });
}
