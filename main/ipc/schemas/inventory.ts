import { z } from 'zod';

import { STOCK_MOVEMENT_TYPES } from '../../../shared/inventory/stockMovements.ts';
import { customFieldValues, empty, id, money, optDate, optionalId, page } from './parts.ts';

const optionalText = (longest: number) => z.string().max(longest).nullish();
const flag = z.boolean().nullish();
const list = page.extend({ search: page.shape.search.nullable() });
const price = money.min(0);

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
  'inventory.stockAt': () => z.object({ product_ids: z.array(id), warehouse_ids: z.array(id) }),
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
      note: optionalText(500),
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
      product_id: id,
      batch_no: z.string().max(100),
      expiry_date: optDate,
      cost_price: price.nullish(),
      selling_price: price.nullish(),
      quantity: z.number().nullish(),
      warehouse_id: optionalId,
      supplier_id: optionalId,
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

  'serials.available': () => z.object({ product_id: id }),
  'serials.register': () =>
    z.object({
      product_id: id,
      variant_id: optionalId,
      warehouse_id: optionalId,
      serials: z.array(z.string().max(80)).max(5000),
    }),
  'serials.lookup': () => z.object({ serial: z.string().max(80) }),
};
