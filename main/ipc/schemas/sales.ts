import { z } from 'zod';

import { DELIVERY_STATUSES } from '../../../shared/sales/deliveries.ts';
import { PAPER_SIZES } from '../../../shared/settings/receipt.ts';
import {
  beforeCount,
  cartLine,
  customFieldValues,
  drawer,
  drawerCash,
  empty,
  id,
  isoDate,
  money,
  optDate,
  optionalId,
  page,
  pct,
  signedQuantity,
  tradeSource,
  voidRequest,
} from './parts.ts';

const payment = z.object({
  payment_method_id: id,
  amount: money.positive(),
  reference: z.string().max(120).nullish(),
  currency: z.string().trim().toUpperCase().length(3).nullish(),
  foreign_amount: money.positive().nullish(),
});

const salesQuery = page.extend({
  from: optDate,
  to: optDate,
  status: z.string().max(40).nullish(),
  customerId: optionalId,
  userId: optionalId,
  source: z.string().max(40).nullish(),
  payment: z.string().max(40).nullish(),
});

const heldCart = z.object({
  lines: z.array(cartLine),
  customer_id: optionalId,
  /** The parked cart that this one was taken from, and replaces. */
  held_sale_id: optionalId,
  total: money.min(0),
  order_type: z.string().max(60).nullish(),
  custom_fields: customFieldValues.optional(),
  /** Tells a linked till's next cart with the same goods from another try. */
  idempotency_key: z.string().max(100).optional(),
});

const reason = z.string().max(500);
const receiptRequest = z.object({
  id,
  copyLabel: z.string().max(40).nullish(),
  paper: z.literal(PAPER_SIZES).nullish(),
});
const rider = z.string().max(120).nullish();
const deliveryNote = z.string().max(1000).nullish();

const quoteInCart = {
  invoice_id: optionalId,
  /** What the quote came to when the till loaded it, so that a change shows. */
  quoted_total: money.min(0).optional(),
};

const cartToPay = z.object({
  lines: z.array(cartLine).min(1, 'Add at least one item to the cart'),
  payments: z.array(payment).default([]),
  /**
   * What the till counts as paid earlier, such as a deposit. Checkout works it out from the lines and never trusts this,
   * which only reveals a change.
   */
  paid_earlier: money.min(0).optional(),
  /** What was owed on the work when its deposit was chosen, so that another till's deposit shows. */
  still_owed: money.min(0).optional(),
  /** What the till shows as the total. With it, checkout refuses a cart whose prices have changed since. */
  shown_total: money.min(0).optional(),
  customer_id: optionalId,
  order_discount_amount: money.min(0).optional(),
  order_discount_percent: pct.optional(),
  order_discount_reason: z.string().max(200).nullish(),
  note: z.string().max(1000).nullish(),
  source: z.enum(['pos', 'online']).optional(),
  source_ref_id: optionalId,
  held_sale_id: optionalId,
  redeem_points: z.int().min(0).optional(),
  idempotency_key: z.string().max(100).optional(),
  coupon_code: z.string().trim().max(60).nullish(),
  authorized_by: optionalId,
  ...quoteInCart,
  custom_fields: customFieldValues.optional(),
});

// Blank reasons, empty lists and amounts of 0 pass here: the services refuse them in words of their own.
export const salesSchemas = {
  'sales.checkout': () => cartToPay,
  'sales.tryCheckout': () =>
    cartToPay.extend({
      /** A checkout with this key got no answer, and the till asks what became of it. */
      unanswered: z.boolean().optional(),
    }),
  'sales.list': () => salesQuery.optional(),
  'sales.summary': () => salesQuery.optional(),
  'sales.get': () => z.object({ id }),
  'sales.open': () => z.object({ id, authorized_by: optionalId }),
  'sales.recent': () => z.object({ limit: z.int().min(1).max(200).optional() }).optional(),
  'sales.byReceiptNo': () => z.object({ code: z.string().max(500) }),
  'sales.void': () => voidRequest.extend({ before_count: beforeCount }),
  'sales.refund': () =>
    z.object({
      sale_id: id,
      items: z.array(
        z.object({
          sale_item_id: id,
          quantity: signedQuantity,
          serials: z.array(z.string().max(80)).max(500).optional(),
          /** For goods that had no variants when they were sold. */
          variant_id: optionalId,
        }),
      ),
      /** What the customer need not pay, or gets back of an online order, while they keep the goods. */
      money_only: money.min(0).optional(),
      reason,
      restock: z.boolean().optional(),
      /** The goods are in the branch that sold them, and not where the return is entered. */
      back_where_sold: z.boolean().optional(),
      /** Of goods of which some had been delivered: these had not. */
      never_delivered: z.boolean().optional(),
      before_count: beforeCount,
      refund_method_id: optionalId,
      ...drawerCash(),
      authorized_by: optionalId,
      custom_fields: customFieldValues.optional(),
    }),
  'sales.saveCustomFields': () =>
    z.object({
      id,
      kind: z.enum(['sales', 'sale_returns']).default('sales'),
      custom_fields: customFieldValues.default({}),
    }),
  'sales.setDueDate': () => z.object({ id, due_date: isoDate }),
  'sales.exportCsv': () => salesQuery.extend({ lines: z.boolean().optional() }).optional(),

  'sales.discardCart': () => z.object({ total: money, items: z.number() }),
  'sales.hold': () => heldCart.extend({ reference: z.string().max(120).nullish() }),
  'sales.heldList': () => empty.optional(),
  'sales.resumeHeld': () => z.object({ id }),
  'sales.deleteHeld': () => z.object({ id }),
  'layby.create': () =>
    heldCart.extend({
      deposit: money,
      payment_method_id: id,
      due_date: optDate,
      authorized_by: optionalId,
      ...quoteInCart,
    }),
  'layby.pay': () => z.object({ id, amount: money, payment_method_id: id }),
  'layby.payments': () => z.object({ id }),
  'layby.voidPayment': () => voidRequest.omit({ reason: true }),
  'layby.cancel': () => z.object({ id, reason, authorized_by: optionalId, drawer }),

  'sales.receiptHtml': () => receiptRequest,
  'sales.receiptContact': () => z.object({ id }),
  'sales.sendReceipt': () =>
    z.object({ id, channel: z.enum(['email', 'whatsapp']), recipient: z.string().max(200) }),
  'sales.print': () =>
    z.object({
      id,
      printer_profile_id: optionalId,
      copies: z.int().min(1).max(10).optional(),
      openDrawer: z.boolean().optional(),
    }),

  'deposits.get': () => z.object({ id }),
  'deposits.forWork': () => tradeSource.pick({ kind: true, id: true }),
  'deposits.void': () => voidRequest,
  'deposits.receiptHtml': () => receiptRequest,

  'deliveries.list': () =>
    page.extend({ status: z.enum(['open', ...DELIVERY_STATUSES]).nullish() }).optional(),
  'deliveries.create': () =>
    z.object({
      sale_id: optionalId,
      customer_id: optionalId,
      contact_name: z.string().max(200).nullish(),
      phone: z.string().max(40).nullish(),
      address: z.string().max(500).nullish(),
      rider,
      scheduled_for: z.string().max(40).nullish(),
      note: deliveryNote,
      /** What of the sale it takes. Without them, all that is left. */
      goods: z
        .array(z.object({ product_id: id, variant_id: optionalId, quantity: signedQuantity.min(0) }))
        .nullish(),
      custom_fields: customFieldValues.optional(),
    }),
  'deliveries.saveDetails': () => z.object({ id, custom_fields: customFieldValues.default({}) }),
  'deliveries.setStatus': () =>
    z.object({ id, status: z.enum(DELIVERY_STATUSES), rider, note: deliveryNote }),

  'session.training': () => z.object({ on: z.boolean() }),
};
