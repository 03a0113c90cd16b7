import { z } from 'zod';

import { daysBetween } from '../../../shared/days.ts';
import { STOCK_HISTORY_GROUP_KEYS, STOCK_MOVEMENT_TYPES } from '../../../shared/inventory/stockMovements.ts';
import { LARGEST_QUANTITY } from '../../../shared/quantity.ts';
import {
  beforeCount,
  calendarDay,
  customFieldValues,
  empty,
  id,
  isBought,
  money,
  optDate,
  optionalId,
  page,
  signedQuantity,
} from './parts.ts';

const optionalText = (longest: number) => z.string().max(longest).nullish();
const flag = z.boolean().nullish();
const list = page.extend({ search: page.shape.search.nullable() });
const price = money.min(0);
/** The lines of a count that a screen shows; without it, an answer holds all. */
const countPart = page
  .pick({ page: true, pageSize: true, search: true })
  .extend({
    uncounted: z.boolean().optional(),
    /** Only these lines, all at once. */
    ids: z.array(id).optional(),
    /** Since when each line lists what has come and gone. */
    moves_since: z.iso.datetime().optional(),
  })
  .optional();
const held = z.number().min(0).max(LARGEST_QUANTITY);
/** What a count is about: all goods of a place, those of a category, or some. */
const countedGoods = () =>
  z.object({ warehouse_id: optionalId, category_id: optionalId, product_ids: z.array(id).nullish() });

const stockHistoryQuery = () =>
  z
    .object({
      productId: id,
      variantId: optionalId,
      warehouseId: optionalId,
      branchId: optionalId,
      from: calendarDay,
      to: calendarDay,
      groups: z.array(z.enum(STOCK_HISTORY_GROUP_KEYS)).max(20).nullish(),
      sort: z.enum(['asc', 'desc']).optional(),
      page: page.shape.page,
      pageSize: page.shape.pageSize,
      all: z.boolean().optional(),
    })
    .refine(({ from, to }) => from <= to, { error: 'The period has to start before it ends', path: ['from'] })
    .refine(({ from, to }) => daysBetween(from, to) <= 1900, {
      error: 'Choose a period of five years or less',
      path: ['to'],
    });

export const inventorySchemas = {
  'inventory.levels': () =>
    list.extend({ categoryId: optionalId, warehouseId: optionalId, lowOnly: flag, outOnly: flag }),
  'inventory.movements': () =>
    list.extend({
      userId: optionalId,
      productId: optionalId,
      warehouseId: optionalId,
      type: z.enum(STOCK_MOVEMENT_TYPES).nullish(),
      from: optDate,
      to: optDate,
    }),
  'inventory.stockAt': () =>
    z.object({ product_ids: z.array(id), variant_ids: z.array(id).nullish(), warehouse_ids: z.array(id) }),
  'inventory.lowStock': () => z.object({ limit: z.int().min(1).max(500).optional() }),
  'inventory.expiring': () =>
    z.object({
      withinDays: z.int().min(0).max(3650).optional(),
      limit: z.int().min(1).max(500).optional(),
    }),
  'inventory.adjust': () =>
    z.object({
      product_id: id,
      variant_id: optionalId,
      batch_id: optionalId,
      warehouse_id: optionalId,
      quantity: z.number(),
      set_to: flag,
      // "count" comes from the assistant's drafts.
      reason: z.enum(['adjustment', 'opening_stock', 'damage', 'expiry', 'count']),
      before_count: beforeCount,
      // Asked of the first stock of goods.
      is_bought: isBought,
      note: optionalText(500),
      /** The numbers of the pieces that go. Pieces without one are not named. */
      serials: z.array(z.string().max(80)).max(5000).optional(),
    }),

  'inventory.stockHistory': stockHistoryQuery,
  'inventory.exportStockHistory': stockHistoryQuery,

  'inventory.transfers': () => page.extend({ status: z.enum(['draft', 'dispatched', 'received']).nullish() }),
  'inventory.getTransfer': () => z.object({ id }),
  'inventory.saveTransfer': () =>
    z.object({
      id: optionalId,
      from_warehouse_id: id,
      to_warehouse_id: id,
      note: optionalText(2000),
      items: z
        .array(
          z.object({
            product_id: id,
            variant_id: optionalId,
            quantity: signedQuantity,
            unit_id: optionalId,
            serials: z.array(z.string().max(80)).max(5000).optional(),
          }),
        )
        .max(5000),
      custom_fields: customFieldValues.optional(),
    }),
  'inventory.dispatchTransfer': () => z.object({ id, before_count: beforeCount }),
  // Each quantity is in its line's unit. A line that is not listed arrived in full.
  'inventory.receiveTransfer': () =>
    z.object({
      id,
      received: z
        .array(z.object({ item_id: id, quantity: held }))
        .max(5000)
        .nullish(),
      before_count: beforeCount,
    }),

  'inventory.counts': () => page.extend({ status: z.enum(['open', 'running', 'completed']).nullish() }),
  'inventory.getCount': () => z.object({ id, part: countPart }),
  'inventory.isFirstCount': countedGoods,
  'inventory.startCount': () =>
    countedGoods().extend({
      kind: z.enum(['full', 'cycle']),
      /** Whether its goods were there before their stock was kept, so that the count changes what the shop began with. */
      is_opening: z.boolean().optional(),
      note: optionalText(2000),
      custom_fields: customFieldValues.optional(),
      part: countPart,
    }),
  'inventory.saveCountItems': () =>
    z.object({
      count_id: id,
      items: z.array(
        z.object({
          id,
          counted_quantity: held.nullable(),
          /** The count that the person typed over. Where another one is stored by now, theirs is not saved. */
          seen: held.nullable().optional(),
          /** How many milliseconds ago it was typed. What moves from then on is no part of the count. */
          age: z.number().min(0).max(1e10).optional(),
        }),
      ),
      part: countPart,
    }),
  'inventory.runCount': () => z.object({ id, authorized_by: optionalId, before_count: beforeCount }),
  'inventory.completeCount': () => z.object({ id }),
  'inventory.saveDocumentCustomFields': () =>
    z.object({
      id,
      kind: z.enum(['stock_transfers', 'stock_counts']),
      custom_fields: customFieldValues.default({}),
    }),

  // Blank names and codes are refused by the services, which say what is missing.
  'inventory.warehouses': () => empty,
  'inventory.saveWarehouse': () =>
    z.object({
      id: id.nullish(),
      code: z.string().max(40),
      name: z.string().max(120),
      branch_id: optionalId,
      purpose: z.enum(['store', 'selling', 'processing']).nullish(),
      is_default: flag,
      is_active: flag,
      custom_fields: customFieldValues.optional(),
    }),
  'inventory.bins': () => z.object({ warehouseId: optionalId }),
  'inventory.saveBin': () =>
    z.object({
      id: id.nullish(),
      warehouse_id: id,
      zone: optionalText(80),
      code: z.string().max(40),
      description: optionalText(300),
      is_active: flag,
    }),

  'products.batches': () =>
    list.extend({
      productId: optionalId,
      warehouseId: optionalId,
      includeEmpty: flag,
      expiringWithinDays: z.int().min(0).max(3650).nullish(),
    }),
  'products.saveBatch': () =>
    z.object({
      id: id.nullish(),
      /** The new batch is a part of this one, so the stock stays as it is. */
      from_batch_id: optionalId,
      product_id: id,
      batch_no: z.string().max(100),
      expiry_date: optDate,
      cost_price: price.nullish(),
      selling_price: price.nullish(),
      quantity: z.number().nullish(),
      before_count: beforeCount,
      warehouse_id: optionalId,
      supplier_id: optionalId,
      is_bought: isBought,
    }),

  // Unknown products are left out of the answer.
  'productUnits.for': () => z.object({ product_ids: z.array(z.unknown()).max(1000) }),
  'productUnits.table': () => z.object({ search: optionalText(200), only_converted: flag }),
  'productUnits.save': () =>
    z.object({
      product_id: id,
      // The service validates the factors, and names the unit in its message.
      units: z
        .array(
          z.object({ unit_id: id, factor: z.number(), is_purchase_default: flag, is_issue_default: flag }),
        )
        .max(100),
      allow_decimals: flag,
    }),

  'serials.available': () =>
    z.object({ product_id: id, for_sale: flag, sent_for: z.array(z.string()).optional() }),
  'serials.register': () =>
    z.object({
      product_id: id,
      variant_id: optionalId,
      warehouse_id: optionalId,
      serials: z.array(z.string().max(80)).max(5000),
    }),
  'serials.writeOff': () =>
    z.object({ product_id: id, serials: z.array(z.string().max(80)).min(1).max(5000) }),
  'serials.withoutSerial': () => z.object({ product_id: id }),
  'serials.recordSent': () => z.object({ product_id: id, serial: z.string().max(80), sale_item_id: id }),
  'serials.lookup': () => z.object({ serial: z.string().max(80) }),
};
