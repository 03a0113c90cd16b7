/*
 * Keeps the pictures attached to clients, measurements, orders and other records. Each attachment
 * names its record by a kind of entity and an id, and RECORDS turns that kind into the table where
 * the record must exist. Removing only marks the row as deleted, which takes it out of the list.
 * Whether a user may see the pictures of an order is decided separately, by
 * assertAttachmentsVisible; the functions that list, add and remove do not call it themselves.
 */
import type { AttachmentEntity } from '../../../../shared/fashion/attachments.ts';
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { hasPermission } from '../../../../shared/permissions/hasPermission.ts';
import type { ServiceContext } from '../../../context.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { now } from '../../../db/time.ts';
import { invalid, requireUser } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { audit } from '../../audit/audit.ts';
import { assertVisible } from '../../users/visibility.ts';
import type { Attachment } from './records.ts';

/**
 * The table of each entity, with the error for a record that is not there. `satisfies` makes the
 * compiler demand an entry for every AttachmentEntity.
 */
const RECORDS = {
  customer: ['customers', msg('errors.missing.client')],
  measurement_version: ['measurement_versions', msg('errors.missing.measurement')],
  atelier_order: ['atelier_orders', msg('errors.missing.order')],
  atelier_order_line: ['atelier_order_lines', msg('errors.missing.garment')],
  atelier_fitting: ['atelier_fittings', msg('errors.missing.fitting')],
  production_batch: ['production_batches', msg('errors.missing.batch')],
  asset: ['fixed_assets', msg('errors.missing.equipment')],
} as const satisfies Record<AttachmentEntity, unknown>;

/** Newest first. */
export function listAttachments(
  ctx: ServiceContext,
  entity: AttachmentEntity,
  entityId: number,
): Attachment[] {
  return ctx.db
    .prepare<Attachment>(
      'SELECT * FROM atelier_attachments WHERE entity = ? AND entity_id = ? AND deleted_at IS NULL ORDER BY id DESC',
    )
    .all(entity, entityId);
}

/** Attaches a picture that the screen has stored already. */
export function addAttachment(ctx: ServiceContext, input: ChannelData<'atelier.addAttachment'>): number {
  const user = requireUser(ctx);
  const { entity, entity_id, kind } = input;
  const path = input.path.trim();
  if (!path) throw invalid(msg('errors.atelier_clients.choose_picture'));
  const [table, missing] = RECORDS[entity];
  requireRow(ctx, table, entity_id, missing);
  // The row and its audit entry are written together, so a failure in either leaves neither
  // behind.
  return ctx.db.transaction(() => {
    const caption = input.caption || null;
    const id = insertRow(ctx, 'atelier_attachments', {
      entity,
      entity_id,
      kind,
      path,
      caption,
      user_id: user.id,
    });
    audit(ctx, 'atelier.attachment_added', entity, entity_id, null, { kind, id });
    return id;
  });
}

export function requireAttachment(ctx: ServiceContext, id: number): Attachment {
  return requireRow(ctx, 'atelier_attachments', id, msg('errors.missing.file'));
}

export function removeAttachment(ctx: ServiceContext, id: number): void {
  requireUser(ctx);
  // Read before the update because the audit entry needs the entity and kind, while the caller
  // gives only the id.
  const { entity, entity_id, kind } = requireAttachment(ctx, id);
  ctx.db.transaction(() => {
    updateRow(ctx, 'atelier_attachments', id, { deleted_at: now() });
    audit(ctx, 'atelier.attachment_removed', entity, entity_id, { kind, id });
  });
}

/**
 * SQL that yields the order id from the id of the attached record. Each piece holds exactly one
 * placeholder, which assertAttachmentsVisible fills with entity_id. An entity that is absent here
 * is not tied to an order.
 */
const ORDER_ID_OF = new Map([
  ['atelier_order', '?'],
  ['atelier_order_line', '(SELECT order_id FROM atelier_order_lines WHERE id = ?)'],
  ['atelier_fitting', '(SELECT order_id FROM atelier_fittings WHERE id = ?)'],
]);

/** The pictures of an order are hidden with the order, except from the workshop, which works on every order. */
export function assertAttachmentsVisible(
  ctx: ServiceContext,
  { entity, entity_id }: Pick<Attachment, 'entity' | 'entity_id'>,
): void {
  const { permissions, is_super_admin } = requireUser(ctx);
  const orderId = ORDER_ID_OF.get(entity);
  // Pictures of entities outside the map, such as those of a client, need no more than a signed-in
  // user here.
  if (!orderId || hasPermission(permissions, 'atelier.stage', is_super_admin)) return;
  const order = ctx.db
    .prepare<{ sales_rep_id: number | null }>(`SELECT sales_rep_id FROM atelier_orders WHERE id = ${orderId}`)
    .get(entity_id);
  // An order without a sales rep counts as unowned and is passed with `orUnowned`. Where no order
  // is found there is no owner to compare, and the check ends without an error.
  if (order) assertVisible(ctx, 'atelier', order.sales_rep_id, { orUnowned: true });
}
