/*
 * Describes the input that the stock issue calls accept, from listing and saving to approval,
 * handing over, receipt and return. The entries are functions that build a schema when called,
 * while pieces such as line, note and collector are built once and shared between them. Only shape
 * and size are checked here.
 */
import { z } from 'zod';

import {
  STOCK_ISSUE_STATUS_LABELS,
  type StockIssueStatus,
} from '../../../shared/inventory/stockMovements.ts';
import {
  beforeCount,
  customFieldValues,
  empty,
  id,
  optDate,
  optionalId,
  page,
  signedQuantity,
} from './parts.ts';

/**
 * Object.keys is typed as plain strings, hence the cast. A status added to the labels becomes a
 * valid filter without a change here.
 */
const STATUSES = Object.keys(STOCK_ISSUE_STATUS_LABELS) as StockIssueStatus[];
const purpose = z.enum(['sales', 'processing']);
/**
 * May be left out or null, unlike the reason below, which has to be sent even if it is blank.
 */
const note = z.string().max(2000).nullish();
// A blank reason is refused by the services, which say what is wrong.
const reason = z.string().max(2000);
/**
 * Both parts are optional, so a collector can be given by user id, by name alone, or not at all.
 */
const collector = z.object({ user_id: optionalId, name: z.string().max(120).nullish() }).nullish();
/** The quantity is in the line's own unit. */
const line = z.object({ item_id: id, quantity: signedQuantity });
/** The numbers of the pieces that go. Pieces without one are not named. */
const serials = z.array(z.string().max(80)).max(5000).optional();

/**
 * The list filter takes four group words besides the real statuses. Lines may be missing when
 * issuing or receiving, but a return has to list its own. Issuing adds the batch and serials to
 * the shared line, and a return adds only the serials.
 */
export const stockIssueSchemas = {
  'stockIssues.list': () =>
    page.extend({
      status: z.enum(['open', 'to_approve', 'to_issue', 'done', ...STATUSES]).nullish(),
      purpose: purpose.nullish(),
      warehouseId: optionalId,
      department: z.string().max(60).nullish(),
      from: optDate,
      to: optDate,
    }),
  'stockIssues.counts': () => empty,
  'stockIssues.get': () => z.object({ id }),
  'stockIssues.items': () =>
    z.object({ warehouse_id: id, q: z.string().max(200).nullish(), limit: z.int().min(1).optional() }),
  'stockIssues.save': () =>
    z.object({
      id: optionalId,
      purpose,
      from_warehouse_id: id,
      to_warehouse_id: optionalId,
      department: z.string().max(60).nullish(),
      needed_by: optDate,
      note,
      collector,
      items: z
        .array(
          z.object({ product_id: id, variant_id: optionalId, unit_id: optionalId, quantity: signedQuantity }),
        )
        .max(5000),
      custom_fields: customFieldValues.optional(),
    }),
  'stockIssues.saveCustomFields': () => z.object({ id, custom_fields: customFieldValues.default({}) }),
  'stockIssues.approve': () => z.object({ id, note }),
  'stockIssues.reject': () => z.object({ id, reason }),
  'stockIssues.cancel': () => z.object({ id, reason }),
  // A line that is not listed is handed over, or received, in full.
  'stockIssues.issue': () =>
    z.object({
      id,
      lines: z
        .array(line.extend({ batch_id: optionalId, serials }))
        .max(5000)
        .nullish(),
      collector,
      before_count: beforeCount,
    }),
  'stockIssues.receive': () =>
    z.object({ id, lines: z.array(line).max(5000).nullish(), note, before_count: beforeCount }),
  'stockIssues.returnToStore': () =>
    z.object({ id, lines: z.array(line.extend({ serials })).max(5000), note, before_count: beforeCount }),
  'stockIssues.voucher': () => z.object({ id }),
};
