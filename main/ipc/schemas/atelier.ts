/*
 * Describes the input for made-to-measure work, from taking an order through stages, fittings and
 * materials to payment, handover or cancellation, and for group orders. Small builders for text,
 * amounts and lengths make up the garment and order shapes, which the channels then extend, narrow
 * or override. Changing a builder therefore changes several channels at once. Only single fields
 * are checked here, not whether they agree with each other.
 */
import { z } from 'zod';

import { ORDER_PRIORITIES, ORDER_TYPES } from '../../../shared/fashion/orders.ts';
import {
  beforeCount,
  customFieldValues,
  drawer,
  empty,
  id,
  isoDateTime,
  label,
  money,
  optDate,
  optionalId,
} from './parts.ts';

/**
 * Trims before it measures, so three letters and two spaces pass a limit of 3. A handler can
 * receive undefined, null or an empty string, since blank input is trimmed and not refused.
 */
const text = (max: number) => z.string().trim().max(max).nullish();
/**
 * Carries at most 500 characters of text, so the content of a picture or signature cannot travel
 * in it.
 */
const upload = () => text(500);
/**
 * Zero passes and a negative amount is refused. Null and a missing value both pass, and stay
 * distinct from zero.
 */
const amount = () => money.min(0).nullish();
/**
 * Fractions such as 2.5 pass, and so do both ends, 0 and 1000.
 */
const fabricLength = () => z.number().min(0).max(1000).nullish();
/**
 * Unlike `text`, it must be present, and a code of spaces fails once it is trimmed.
 */
const code = () => z.string().trim().min(1).max(80);

/** One payment taken with an atelier or ready-to-wear request. */
export const tender = () =>
  z.object({ payment_method_id: id, amount: money.positive(), reference: z.string().max(120).nullish() });
/**
 * A request without payments reaches its handler with an empty list, so no check for undefined is
 * needed. Each payment must be above zero. `atelier.pay` builds its own list with `min(1)`,
 * because this default would let a payment request through without any payment.
 */
export const tenders = () => z.array(tender()).max(8).default([]);

/**
 * The base of order lines, alteration lines and group members. `atelier.addGroupMember` overrides
 * `unit_price` with an optional one, while the others must send a price, which may be 0.
 */
const garment = () =>
  z.object({ garment_type: label, style_description: text(2000), unit_price: money.min(0) });

/**
 * A line that names neither source nor quantity becomes one garment in in-house fabric. It passes
 * without `fabric_product_id`, and `atelier.updateOrder` can name the fabric later through its
 * `fabric` field.
 */
const atelierLineInput = () =>
  garment().extend({
    sketch_path: upload(),
    fabric_source: z.enum(['in_house', 'customer']).default('in_house'),
    fabric_product_id: optionalId,
    fabric_variant_id: optionalId,
    fabric_qty: fabricLength(),
    customer_fabric_desc: text(300),
    customer_fabric_qty: fabricLength(),
    customer_fabric_colour: text(80),
    customer_fabric_photo: upload(),
    lining: text(200),
    interlining: text(200),
    trims: text(500),
    embellishments: text(500),
    quantity: z.int().min(1).max(500).default(1),
    measurement_version_id: optionalId,
    member_customer_id: optionalId,
    estimated_cost: amount(),
  });

/** What may still be edited once the order is taken. */
const orderDetails = () =>
  z.object({
    expected_at: isoDateTime.nullish(),
    occasion: text(160),
    event_date: optDate,
    designer_id: optionalId,
    sales_rep_id: optionalId,
    notes: text(2000),
    fabric_ready_date: optDate,
    measurement_date: optDate,
    measurement_version_id: optionalId,
    custom_fields: customFieldValues.optional(),
  });

/**
 * `atelier.updateOrder` has no lines, discount or payments, so these are dropped if sent. An
 * alteration keeps just the three picked order details, and both its parent order and its customer
 * may be absent. Issued material has a positive quantity in both directions, and `return` tells
 * them apart, so 3 with `return: true` stands for what would otherwise be written as -3.
 */
export const atelierSchemas = {
  'atelier.orders': () =>
    z
      .object({
        q: text(120),
        status: z.enum(['open', 'delivered', 'cancelled', 'all']).nullish(),
        stage: text(40),
        risk: z.enum(['late', 'at_risk']).nullish(),
        customer_id: optionalId,
        group_id: optionalId,
        order_type: z.enum(ORDER_TYPES).nullish(),
        owing: z.boolean().nullish(),
        limit: z.int().min(1).max(1000).optional(),
      })
      .default({}),
  'atelier.order': () => z.object({ id }),
  'atelier.lookup': () => z.object({ code: code() }),
  'atelier.createOrder': () =>
    orderDetails().extend({
      customer_id: id,
      order_type: z.enum(ORDER_TYPES).default('bespoke'),
      priority: z.enum(ORDER_PRIORITIES).default('normal'),
      discount: amount(),
      terms_signature: upload(),
      group_id: optionalId,
      parent_order_id: optionalId,
      lines: z.array(atelierLineInput()).min(1, 'Add at least one garment').max(60),
      fittings: z.array(isoDateTime).max(3).optional(),
      deposit: amount(),
      payments: tenders(),
    }),
  'atelier.updateOrder': () =>
    orderDetails().extend({
      id,
      /** For a garment whose fabric was left open. */
      fabric: z
        .object({
          line_id: id,
          fabric_product_id: id,
          fabric_variant_id: optionalId,
          fabric_qty: z.number().positive().max(1000),
        })
        .optional(),
    }),
  'atelier.alteration': () =>
    orderDetails()
      .pick({ expected_at: true, notes: true, custom_fields: true })
      .extend({
        parent_order_id: optionalId,
        customer_id: optionalId,
        lines: z
          .array(garment().extend({ quantity: z.int().min(1).max(100).optional() }))
          .min(1)
          .max(20),
        payments: tenders(),
      }),

  'atelier.scan': () =>
    z.object({
      code: code(),
      /** The order that was chosen on the screen. Two may have been printed with one number. */
      order_id: optionalId,
      to_stage: text(40),
      worker_id: optionalId,
      note: text(500),
      photo_path: upload(),
    }),
  'atelier.issueMaterial': () =>
    z.object({
      order_id: id,
      line_id: optionalId,
      product_id: id,
      variant_id: optionalId,
      quantity: z.number().positive().max(100_000),
      return: z.boolean().optional(),
      /** What its garments are sewn from, so cutting them takes none. */
      own_fabric: z.boolean().optional(),
      note: text(300),
      before_count: beforeCount,
    }),
  'atelier.bookFitting': () =>
    z.object({
      order_id: id,
      scheduled_at: isoDateTime,
      staff_user_id: optionalId,
      duration_minutes: z.int().min(5).max(480).optional(),
    }),
  'atelier.recordFitting': () =>
    z.object({
      id,
      status: z.enum(['done', 'missed', 'cancelled']),
      notes: text(2000),
      adjustments: text(2000),
      signed_off: z.boolean().optional(),
      signature_path: upload(),
    }),

  'atelier.pay': () =>
    z.object({
      order_id: id,
      payments: z.array(tender()).min(1).max(8),
      kind: z.enum(['deposit', 'part']).optional(),
    }),
  'atelier.prepareHandover': () =>
    z.object({
      order_id: id,
      pickup_signature: upload(),
      delivery_proof: upload(),
      waive_storage_fee: z.boolean().optional(),
      delivery: z
        .object({
          address: text(500),
          rider: text(120),
          fee: amount(),
          custom_fields: customFieldValues.optional(),
        })
        .nullish(),
    }),
  'atelier.cancel': () =>
    z.object({
      order_id: id,
      reason: z.string().trim().min(1, 'Say why the order is cancelled').max(500),
      refund_as: z.enum(['cash', 'store_credit', 'none']),
      payment_method_id: optionalId,
      drawer,
      keep_amount: amount(),
      authorized_by: optionalId,
    }),

  'atelier.groups': () => z.object({ status: z.enum(['open', 'closed', 'all']).optional() }).default({}),
  'atelier.group': () => z.object({ id }),
  'atelier.createGroup': () =>
    z.object({
      name: label,
      leader_customer_id: id,
      occasion: text(160),
      event_date: optDate,
      fabric_product_id: optionalId,
      fabric_variant_id: optionalId,
      fabric_per_member: z.number().min(0).max(100).nullish(),
      price_per_member: amount(),
      notes: text(2000),
    }),
  'atelier.updateGroup': () => z.object({ id, name: label, event_date: optDate, notes: text(2000) }),
  'atelier.addGroupMember': () =>
    garment().extend({
      group_id: id,
      customer_id: id,
      measurement_version_id: optionalId,
      expected_at: isoDateTime.nullish(),
      unit_price: amount(),
      payments: tenders(),
    }),

  'atelier.board': () => empty,
  'atelier.debtors': () => empty,
  'atelier.staff': () => empty,

  'atelier.workOrder': () => z.object({ order_id: id, line_id: optionalId }),
  'atelier.orderSlip': () => z.object({ order_id: id }),
  'atelier.measurementCard': () => z.object({ version_id: id }),
  'atelier.sendSlip': () =>
    z.object({
      order_id: id,
      channel: z.enum(['email', 'whatsapp', 'sms']),
      recipient: z.string().trim().min(3).max(160),
    }),
};
