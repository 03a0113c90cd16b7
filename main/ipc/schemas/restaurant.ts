/*
 * Checks the payloads for the restaurant floor and its orders, the kitchen display, the stations
 * and the orders that guests place by QR code. Each channel maps to a function that returns a
 * schema. Names such as stationList, qrAcceptance and roundToSend are such functions and are
 * passed without a call, whereas qrOrderList and splitBill are finished schemas that need a
 * function around them or a place inside another schema. Limits that belong to an order line come
 * from waiterItem, so they stay the same wherever a line is added, changed or accepted.
 */
import { z } from 'zod';
import { QUEUE_MODES, SERVICE_STATUSES, TICKET_STATUSES } from '../../../shared/restaurant/statuses.ts';
import {
  customFieldValues,
  empty,
  id,
  isoDate,
  money,
  optionalId,
  page,
  roundToSend,
  signedQuantity,
  waiterItem,
} from './parts.ts';

/**
 * An empty list passes, and duplicates are not removed.
 */
const idList = z.array(id).max(10_000);
/**
 * Negative numbers pass, so an entry can be placed before those at 0 without renumbering them.
 */
const sortOrder = z.int().min(-1_000_000).max(1_000_000);
/**
 * Whole numbers from 0 up: a table dragged to 12.5 must be rounded before it is sent.
 */
const position = z.int().min(0).max(100_000);

/**
 * One bill of a split, used both to price it and to carry it out, so that the two accept the same
 * bills. A quantity is given per item, which lets one order line be spread over several bills: of
 * 3 coffees, 1 can go on the first bill and 2 on the second. These sums are not checked here.
 */
const splitBill = z.object({
  label: z.string().max(120).nullish(),
  customer_id: optionalId,
  items: z
    .array(
      z.object({ item_id: id, quantity: signedQuantity, share_label: z.string().trim().max(40).nullish() }),
    )
    .max(500),
});

/**
 * Shared by the list of stations and their summaries, so both take the same filter.
 */
const stationList = () => z.object({ include_inactive: z.boolean().optional() });
/**
 * The catalogue's list uses this as it stands, and the table list adds a channel to it. extend()
 * returns a new schema, so that addition doesn't reach the catalogue.
 */
const qrOrderList = z.object({
  status: z.enum(['new', 'accepted', 'rejected']).optional(),
  limit: z.int().min(1).optional(),
});
/** What the guest's page can't ask. */
const qrAcceptance = () =>
  z.object({
    id,
    /** Whose guests they are, if a bill has left the table: that bill's, or new ones (null). */
    bill_id: optionalId,
    /** By the order's lines. */
    choices: z
      .array(waiterItem.pick({ variant_id: true, modifiers: true, quantity: true, note: true }).partial())
      .max(500)
      .optional(),
  });
/**
 * The reason must be sent, but it may be blank, since only its greatest length is checked.
 */
const qrRejection = () => z.object({ id, reason: z.string().max(300) });

/**
 * Several channels take the same thing in two forms, both optional: mergeTables has
 * source_order_ids and source_order_id, and splitOrder has bills and item_ids. A payload with
 * neither passes here. In setMappings a list that is left out stays out of the parsed payload, so
 * it can be told from an empty one. setStatus adds 'cancelled' to SERVICE_STATUSES, which doesn't
 * hold for other users of that list. closeSlip has its own rule for ticket_id, which lets 0
 * through.
 */
export const restaurantSchemas = {
  'restaurant.floor': () => empty,
  'restaurant.sections': () => empty,
  'restaurant.saveSection': () =>
    z.object({ id: id.optional(), name: z.string().max(120), sort_order: sortOrder.optional() }),
  'restaurant.saveTable': () =>
    z.object({
      id: id.optional(),
      delete: z.boolean().optional(),
      name: z.string().max(120).optional(),
      section_id: optionalId,
      seats: z.int().min(1).max(999).optional(),
      pos_x: position.optional(),
      pos_y: position.optional(),
      custom_fields: customFieldValues.optional(),
    }),

  'restaurant.openOrder': () =>
    z.object({
      table_id: optionalId,
      order_type: z.enum(['dine_in', 'takeaway']).optional(),
      guest_count: z.int().min(1).max(999).optional(),
      customer_id: optionalId,
      note: z.string().max(500).nullish(),
      separate: z.boolean().optional(),
      custom_fields: customFieldValues.optional(),
    }),
  'restaurant.saveOrderDetails': () =>
    z.object({ order_id: id, custom_fields: customFieldValues.optional() }),
  'restaurant.getOrder': () => z.object({ id }),
  'restaurant.orders': () =>
    page.extend({
      open: z.boolean().optional(),
      status: z.string().max(20).optional(),
      table_id: id.optional(),
      from: isoDate.optional(),
      to: isoDate.optional(),
      only_tables: idList.optional(),
      own_waiter_id: id.optional(),
    }),
  'restaurant.addItems': () => z.object({ order_id: id, items: z.array(waiterItem).max(200) }),
  'restaurant.updateItem': () =>
    waiterItem.pick({ note: true, course: true, seat: true, modifiers: true }).extend({
      item_id: id,
      cancel: z.boolean().optional(),
      made: z.boolean().optional(),
      quantity: signedQuantity.optional(),
    }),
  'restaurant.sendToKitchen': roundToSend,
  'restaurant.transferTable': () => z.object({ order_id: id, to_table_id: id }),
  'restaurant.mergeTables': () =>
    z.object({
      target_order_id: id,
      source_order_ids: z.array(id).max(200).optional(),
      source_order_id: id.optional(),
    }),
  'restaurant.priceSplit': () => z.object({ order_id: id, bills: z.array(splitBill).max(100) }),
  'restaurant.splitOrder': () =>
    z.object({
      order_id: id,
      bills: z.array(splitBill).max(100).optional(),
      item_ids: z.array(id).max(500).optional(),
    }),
  'restaurant.setStatus': () =>
    z.object({
      order_id: id,
      status: z.enum([...SERVICE_STATUSES, 'cancelled']),
      tip: money.min(0).optional(),
      made: idList.optional(),
    }),

  'kds.tickets': () =>
    z.object({
      includeCompleted: z.boolean().optional(),
      stationId: id.optional(),
      station: z.string().max(200).optional(),
    }),
  'kds.acknowledge': () => z.object({ ticket_id: id }),
  'kds.setStatus': () =>
    z.object({ ticket_id: id, status: z.enum(TICKET_STATUSES), via: z.enum(['button', 'print']).optional() }),
  'kds.ticketHtml': () => z.object({ id }),
  'kds.waitingSlips': () => empty,
  'kds.closeSlip': () => z.object({ ticket_id: z.int().min(0), html: z.string() }),
  'kds.mine': () => z.object({ from: isoDate.optional(), to: isoDate.optional(), stationId: id.optional() }),
  'kds.openWindow': () => empty,

  'stations.list': stationList,
  'stations.summaries': stationList,
  'stations.save': () =>
    z.object({
      id: id.optional(),
      name: z.string().max(120),
      kind: z.enum(['kitchen', 'bar']).optional(),
      code: z.string().max(12).nullish(),
      is_active: z.boolean().optional(),
      sort_order: sortOrder.optional(),
      ring_enabled: z.boolean().optional(),
      ring_tone: z.string().max(40).nullish(),
      ring_volume: z.number().optional(),
      ring_until_ack: z.boolean().optional(),
      ring_repeat_seconds: z.number().optional(),
      queue_mode: z.enum([...QUEUE_MODES, '']).nullish(),
      target_minutes: z.number().max(1440).nullish(),
    }),
  'stations.deactivate': () => z.object({ id }),
  'stations.mappings': () => z.object({ station_id: id }),
  'stations.setMappings': () =>
    z.object({
      station_id: id,
      category_ids: idList.optional(),
      user_ids: idList.optional(),
      printer_profile_ids: idList.optional(),
      waiter_user_ids: idList.optional(),
    }),
  'stations.sharing': () => empty,
  'stations.setSharing': () => z.object({ mode: z.enum(['local', 'shared']) }),
  'stations.queueMode': () => z.object({ mode: z.enum(QUEUE_MODES) }),

  'qr.tables': () => empty,
  'qr.tableCards': () => z.object({ ids: idList.optional() }),
  'qr.orders': () => qrOrderList.extend({ channel: z.enum(['table', 'counter']).optional() }),
  'qr.accept': qrAcceptance,
  'qr.reject': qrRejection,
  'qr.sync': () => empty,
  'qrCatalogue.code': () => empty,
  'qrCatalogue.card': () => empty,
  'qrCatalogue.orders': () => qrOrderList,
  'qrCatalogue.accept': qrAcceptance,
  'qrCatalogue.reject': qrRejection,
  'qrCatalogue.sync': () => empty,
};
