/*
 * Describes with zod what requests about bin stock, putaway and picks may carry. Each channel name
 * leads to a function, so its schema is built when that function is called and not when the module
 * loads. The two listings extend the shared page schema, while the others are plain objects put
 * together from the shared parts.
 */
import { z } from 'zod';

import { beforeCount, id, optionalId, page, signedQuantity } from './parts.ts';

/**
 * Arrays have only an upper limit, so a pick with no items passes and one with 5001 is refused.
 * setPickStatus takes three of the six statuses that picks can filter by.
 */
export const warehouseSchemas = {
  'warehouse.binStock': () =>
    page.extend({
      warehouse_id: optionalId,
      search: z.string().max(200).nullish(),
      unassignedOnly: z.boolean().nullish(),
    }),
  'warehouse.putaway': () =>
    z.object({
      warehouse_id: optionalId,
      product_id: id,
      variant_id: optionalId,
      from_bin_id: optionalId,
      /** None takes the goods out of their bin. */
      to_bin_id: optionalId,
      quantity: signedQuantity,
      note: z.string().max(500).nullish(),
    }),
  'warehouse.picks': () =>
    page.extend({
      status: z.enum(['open', 'picking', 'picked', 'packed', 'dispatched', 'cancelled']).nullish(),
    }),
  'warehouse.getPick': () => z.object({ id }),
  'warehouse.savePick': () =>
    z.object({
      id: optionalId,
      warehouse_id: optionalId,
      reference: z.string().max(200).nullish(),
      note: z.string().max(2000).nullish(),
      items: z
        .array(
          z.object({ product_id: id, variant_id: optionalId, bin_id: optionalId, quantity: signedQuantity }),
        )
        .max(5000),
    }),
  'warehouse.pickItem': () => z.object({ item_id: id, bin_id: optionalId, quantity: signedQuantity }),
  'warehouse.setPickStatus': () =>
    z.object({
      id,
      status: z.enum(['packed', 'dispatched', 'cancelled']),
      /** Of the sale that took the goods of a dispatch out of stock. */
      receipt_no: z.string().max(200).optional(),
      before_count: beforeCount,
      /** The numbered pieces that a dispatch sends. */
      lines: z
        .array(z.object({ item_id: id, serials: z.array(z.string().max(80)).max(5000) }))
        .max(5000)
        .optional(),
    }),
};
