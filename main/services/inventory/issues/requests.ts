/*
 * Stores, changes and cancels requests for stock. A request is first checked and turned into
 * header columns and merged lines, then written in one transaction with its custom fields, its
 * audit entry and the call for approval. A change takes the same path as a new request, after the
 * running approval is cancelled and the old lines are deleted, so approval starts over. Cancelling
 * ends the approval too, but keeps the lines. No stock level is touched here.
 */
import { goodsCost, goodsName } from '../../../../shared/catalogue/goods.ts';
import { type MessageDescriptor, msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { LARGEST_QUANTITY, tidyQuantity } from '../../../../shared/quantity.ts';
import type { ServiceContext, SessionUser } from '../../../context.ts';
import { insertRow, requireRow, updateRow } from '../../../db/rows.ts';
import { AppError, invalid, notFound } from '../../../errors.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { cancelApproval, startApproval } from '../../approvals/engine.ts';
import { audit } from '../../audit/audit.ts';
import { saveValuesForId } from '../../customFields/saveValues.ts';
import { notify } from '../../notifications/notifications.ts';
import { nextDocumentNumber } from '../../settings/numbering.ts';
import { getSettings } from '../../settings/settings.ts';
import { type StockQuantity, toWholeStock } from '../units.ts';
import { assertIssuingOn, assertSeesIssues, holds, requirePermission } from './access.ts';
import { requireIssue } from './issues.ts';
import type { IssueRow } from './records.ts';

export type StockIssueInput = ChannelData<'stockIssues.save'>;
type RequestedLine = StockQuantity & { product_id: number; variant_id: number | null };

/** Asks the store for stock, or changes a request. It checks no stock: a shortage shows at the hand-over. */
export function saveIssue(ctx: ServiceContext, input: StockIssueInput): number {
  const user = requirePermission(ctx, 'inventory.issue.request');
  assertIssuingOn(ctx);
  if (input.items.length === 0) throw invalid(msg('errors.inventory.add_least_one_item'));
  // Route, collector and lines are checked before the transaction opens, so a refusal here leaves
  // the stored request and its approval as they were.
  const head = {
    ...collectorColumns(ctx, input.collector),
    ...routeColumns(ctx, input),
    needed_by: input.needed_by || null,
    note: input.note?.trim() || null,
  };
  const lines = mergeItems(ctx, input.items);

  return ctx.db.transaction(() => {
    let { id } = input;
    if (id) {
      // The old lines have to go before the new ones are inserted below, or the request would hold
      // both sets. If a later step throws, the transaction brings them back.
      clearRequest(ctx, requireIssue(ctx, id), user);
      updateRow(ctx, 'stock_issues', id, { ...head, state_since: null });
    } else {
      // Only a new request draws a number. The header columns hold neither number, status nor
      // requester, so a change keeps all three.
      const issue_no = nextDocumentNumber(ctx, 'stock_issue');
      id = insertRow(ctx, 'stock_issues', { ...head, issue_no, status: 'requested', requested_by: user.id });
    }
    // The lines need the id of the header row. A product that is not kept in stock, or a missing
    // variant, throws here and undoes the whole save.
    for (const line of lines) insertLine(ctx, id, line);
    saveValuesForId(ctx, 'stock_issues', id, input.custom_fields, { creating: !input.id });
    const action = input.id ? 'stock_issue.updated' : 'stock_issue.requested';
    audit(ctx, action, 'stock_issue', id, null, { ...head, lines });
    // Comes last, so that approval is asked for a request that already has its new lines and
    // custom fields.
    askForApproval(ctx, id);
    return id;
  });
}

/** Who collects: a member of staff, or anybody else by name. */
export function collectorColumns(ctx: ServiceContext, collector: StockIssueInput['collector']) {
  // A user id wins over a typed name, so at most one of the two columns is filled. A name of only
  // spaces is stored as null.
  if (!collector?.user_id) return { collected_by: null, collector_name: collector?.name?.trim() || null };
  const { id } = requireRow(ctx, 'users', collector.user_id, msg('errors.missing.user'));
  return { collected_by: id, collector_name: null };
}

/**
 * A warehouse that is switched off gets the same answer as one that does not exist.
 */
function activeWarehouse(ctx: ServiceContext, id: number) {
  const warehouse = requireRow(ctx, 'warehouses', id, msg('errors.missing.warehouse'));
  if (!warehouse.is_active) throw notFound(msg('errors.missing.warehouse'));
  return warehouse;
}

/**
 * Goods leave from a warehouse with the purpose 'store'. For sales they must go to a 'selling'
 * warehouse; for processing they go to a 'processing' warehouse, to a department, or to both.
 */
function routeColumns(ctx: ServiceContext, input: StockIssueInput) {
  const { purpose, from_warehouse_id, to_warehouse_id = null } = input;
  const store = activeWarehouse(ctx, from_warehouse_id);
  if (store.purpose !== 'store') {
    const names = { from_name: store.name, purpose: store.purpose };
    throw invalid(msg('errors.stock_issues.from_name_purpose_word_not_store', names));
  }
  // A department given with a sale is dropped, and a blank one counts as none, so it cannot stand
  // in for a missing warehouse below.
  const department = (purpose === 'processing' && input.department?.trim()) || null;
  if (to_warehouse_id) {
    if (to_warehouse_id === store.id) {
      throw invalid(msg('errors.stock_issues.stock_go_somewhere_other_than_store'));
    }
    const destination = activeWarehouse(ctx, to_warehouse_id);
    const wanted = purpose === 'sales' ? 'selling' : 'processing';
    if (destination.purpose !== wanted) {
      const names = { to_name: destination.name, wanted };
      throw invalid(msg('errors.stock_issues.name_purpose_word_stock_value_goes', names));
    }
  } else if (purpose === 'sales') throw invalid(msg('errors.stock_issues.choose_selling_point_stock_going'));
  else if (!department) throw invalid(msg('errors.stock_issues.choose_department_warehouse_stock'));
  return { purpose, from_warehouse_id, to_warehouse_id, department };
}

/** One line for each product and variant, in the unit in which it was first named. */
function mergeItems(ctx: ServiceContext, items: StockIssueInput['items']): RequestedLine[] {
  const lines = new Map<string, RequestedLine>();
  for (const { product_id, variant_id = null, unit_id, quantity } of items) {
    // Each entry is converted to stock units before adding, so entries in different units can be
    // summed. With 2 boxes of 12 and then 5 pieces of the same product, the line becomes 24 + 5 =
    // 29 and keeps the factor 12 of the box.
    const amount = toWholeStock(ctx, product_id, unit_id, quantity);
    if (amount.quantity <= 0) throw invalid(msg('errors.stock_issues.quantities_must_more_than_nothing'));
    const key = `${product_id}:${variant_id}`;
    // A new line starts at 0, because the next statement adds the amount for first and repeated
    // entries alike.
    const line = lines.get(key) ?? { product_id, variant_id, ...amount, quantity: 0 };
    line.quantity = tidyQuantity(line.quantity + amount.quantity);
    // The limit is tested on the running sum, since entries that are each within it can exceed it
    // together.
    if (line.quantity > LARGEST_QUANTITY) {
      throw invalid(msg('errors.validation.field_invalid', { field: 'quantity' }));
    }
    lines.set(key, line);
  }
  return [...lines.values()];
}

/**
 * Whoever made the request may act on it, and so may a holder of the approval permission. Callers
 * first ask for the request permission, so an approver needs both.
 */
function assertRequesterOrApprover(issue: IssueRow, user: SessionUser, refusal: MessageDescriptor): void {
  if (issue.requested_by === user.id || holds(user, 'inventory.issue.approve')) return;
  throw new AppError('forbidden', refusal, undefined, 403);
}

/**
 * Stricter than cancelling: an approved issue can still be cancelled, but its lines can no longer
 * be changed.
 */
function clearRequest(ctx: ServiceContext, issue: IssueRow, user: SessionUser): void {
  if (issue.status !== 'requested') {
    throw invalid(msg('errors.stock_issues.only_issue_nobody_approved_handed_over'));
  }
  assertRequesterOrApprover(issue, user, msg('errors.stock_issues.only_person_who_asked_approver_change'));
  cancelApproval(ctx, 'stock_issue', issue.id, 'Changed after it was sent for approval');
  ctx.db.prepare('DELETE FROM stock_issue_items WHERE issue_id = ?').run(issue.id);
}

/**
 * Name and unit cost are worked out here and stored in the line, as they stand when the request is
 * saved. A change to the request works them out again.
 */
function insertLine(ctx: ServiceContext, issue_id: number, line: RequestedLine): void {
  const { quantity: quantity_requested, factor: unit_factor, ...columns } = line;
  const product = requireRow(ctx, 'products', line.product_id, msg('errors.missing.product'));
  const p_name = product.name;
  if (!product.track_stock) throw invalid(msg('errors.stock_issues.p_name_not_kept_stock_so', { p_name }));
  // Deleted variants are left out, so asking for one is refused as missing, and a product whose
  // variants are all deleted is treated as having none.
  const variants = ctx.db
    .prepare<{ id: number; name: string; cost_price: number }>(
      'SELECT id, name, cost_price FROM product_variants WHERE product_id = ? AND deleted_at IS NULL',
    )
    .all(product.id);
  const variant = variants.find(({ id }) => id === line.variant_id);
  if (line.variant_id && !variant) throw notFound(msg('errors.missing.variation'));
  // A product with variants cannot be requested as a whole: if it comes in S and M and no variant
  // is named, the request is refused.
  if (!variant && variants.length > 0) {
    throw invalid(msg('errors.stock_issues.choose_which_p_name_wanted', { p_name }));
  }
  const name = goodsName(product, variant);
  const unit_cost = goodsCost(product, variant);
  const row = { ...columns, issue_id, name, quantity_requested, unit_factor, unit_cost };
  insertRow(ctx, 'stock_issue_items', row, false);
}

/** A workflow tells its own approvers. */
function askForApproval(ctx: ServiceContext, id: number): void {
  // The notice goes out only if no workflow was started and the settings require approval. In the
  // other cases the function ends without one.
  if (startApproval(ctx, 'stock_issue', id) || !getSettings(ctx.db).stock_issuing.require_approval) return;
  const { issue_no, from_warehouse_name } = requireIssue(ctx, id);
  notify(ctx, {
    kind: 'stock_issue.requested',
    level: 'info',
    title: english('notifications.notice.waiting_for_approval', { number: issue_no }),
    body: english('notifications.notice.issue_asked_from', { place: from_warehouse_name }),
    entity: 'stock_issue',
    entity_id: id,
    dedupe_key: `stock_issue:${id}:requested`,
  });
}

/**
 * True while the goods are still in the store, which is why cancelling needs no stock movement.
 */
export function isBeforeHandOver({ status }: IssueRow): boolean {
  return status === 'requested' || status === 'approved';
}

export function cancelIssue(ctx: ServiceContext, input: ChannelData<'stockIssues.cancel'>): void {
  const user = requirePermission(ctx, 'inventory.issue.request');
  const reason = input.reason.trim();
  if (!reason) throw invalid(msg('errors.stock_issues.say_why_being_cancelled'));
  ctx.db.transaction(() => {
    // Read inside the transaction, so the status that is tested is the one that gets replaced. It
    // is also kept for the audit entry as the state before.
    const issue = requireIssue(ctx, input.id);
    const { id, status } = issue;
    if (!isBeforeHandOver(issue))
      throw invalid(msg('errors.stock_issues.stock_left_store_brought_back_return'));
    assertRequesterOrApprover(issue, user, msg('errors.stock_issues.only_person_who_asked_approver_cancel'));
    cancelApproval(ctx, 'stock_issue', id, reason);
    updateRow(ctx, 'stock_issues', id, { status: 'cancelled', cancel_reason: reason, decided_by: user.id });
    audit(ctx, 'stock_issue.cancelled', 'stock_issue', id, { status }, { reason });
  });
}

/**
 * The status is not looked at, so custom fields can be filled in at any stage, and neither the
 * lines nor the approval are affected.
 */
export function saveIssueCustomFields(
  ctx: ServiceContext,
  { id, custom_fields }: ChannelData<'stockIssues.saveCustomFields'>,
): void {
  assertSeesIssues(ctx);
  ctx.db.transaction(() => {
    requireIssue(ctx, id);
    saveValuesForId(ctx, 'stock_issues', id, custom_fields, { creating: false });
    audit(ctx, 'custom_fields.updated', 'stock_issue', id);
  });
}
