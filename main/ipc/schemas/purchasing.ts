import { z } from 'zod';

import { PURCHASE_STATUSES } from '../../../shared/purchasing/statuses.ts';
import {
  beforeCount,
  calendarDay,
  customFieldValues,
  drawerCash,
  id,
  longText,
  money,
  optDate,
  optionalId,
  page,
  pct,
  priceRuleFields,
  shortText,
  signedQuantity,
} from './parts.ts';

const text = (longest: number) => z.string().max(longest).nullish();
const storedDay = () => calendarDay.or(z.literal('')).nullish();
const byId = () => z.object({ id });
const MOST_LINES = 20_000;

const supplierInput = () =>
  z.object({
    id: optionalId,
    name: shortText,
    contact_person: text(160),
    phone: text(40),
    email: text(160),
    address: text(500),
    tax_id: text(80),
    credit_days: z.int().min(0).max(365).optional(),
    is_active: z.boolean().optional(),
    custom_fields: customFieldValues.optional(),
  });

const supplierQuery = () => page.extend({ withBalance: z.boolean().optional() }).default({});

const payment = () =>
  z.object({
    supplier_id: id,
    amount: money,
    withholding_rate: z.number().nullish(),
    /** The part of the amount that the supplier waives, such as for early payment. */
    discount: money.min(0).optional(),
    payment_method_id: optionalId,
    purchase_order_id: optionalId,
    /** Today unless an earlier day is given. */
    paid_on: calendarDay.nullish(),
    reference: text(200),
    note: longText,
    /** For cash: it comes out of a drawer, or goes into it, and not out of the safe. */
    from_drawer: z.boolean().optional(),
    ...drawerCash(),
    /** The supplier pays the business back. */
    refund: z.boolean().optional(),
  });

const orderLine = () =>
  z.object({
    product_id: id,
    variant_id: optionalId,
    quantity: signedQuantity,
    unit_cost: money,
    tax_rate: pct.nullish(),
    unit_id: optionalId,
  });

export const purchasingSchemas = {
  'suppliers.list': supplierQuery,
  'suppliers.get': byId,
  'suppliers.save': supplierInput,
  'suppliers.delete': byId,
  'suppliers.pay': payment,
  'suppliers.voidPayment': byId,
  'suppliers.exportCsv': supplierQuery,
  'suppliers.import': () => {
    // One cell that is empty or too long fails its row, not the file.
    const cell = text(5000);
    const cells = { name: cell, contact_person: cell, phone: cell, email: cell, address: cell, tax_id: cell };
    return z.object({ rows: z.array(supplierInput().extend(cells)).max(50_000) });
  },

  'purchasing.list': () =>
    page
      .extend({
        status: z.enum(PURCHASE_STATUSES).nullish(),
        supplierId: optionalId,
        /** Orders with a delivery under this number of the supplier's invoice. */
        invoiceNo: text(200),
        from: optDate,
        to: optDate,
      })
      .default({}),
  'purchasing.get': byId,
  'purchasing.save': () =>
    z.object({
      id: optionalId,
      supplier_id: id,
      warehouse_id: optionalId,
      order_date: storedDay(),
      expected_date: storedDay(),
      note: longText,
      items: z.array(orderLine().extend({ price_rule: priceRuleFields.nullish() })).max(MOST_LINES),
      custom_fields: customFieldValues.optional(),
    }),
  'purchasing.setStatus': () =>
    z.object({
      id,
      status: z.enum(PURCHASE_STATUSES),
      /** What the person was shown. An order that comes to something else by now is not approved. */
      amount: money.optional(),
    }),
  'purchasing.receive': () =>
    z.object({
      purchase_order_id: id,
      items: z
        .array(
          z.object({
            item_id: id,
            quantity: signedQuantity,
            unit_cost: money.min(0).nullish(),
            batch_no: text(80),
            expiry_date: storedDay(),
            serials: z.array(z.string().max(80)).max(10_000).nullish(),
          }),
        )
        .max(MOST_LINES),
      extra_costs: money.nullish(),
      received_on: text(40),
      before_count: beforeCount,
      supplier_invoice_no: text(200),
      note: longText,
      custom_fields: customFieldValues.optional(),
    }),
  'purchasing.markRepeated': () => z.object({ id }),
  /** `id` is that of the goods receipt. */
  'purchasing.saveInvoiceNo': () => z.object({ id, supplier_invoice_no: text(200) }),
  'purchasing.pay': payment,

  'purchasing.returnToSupplier': () =>
    z.object({
      supplier_id: id,
      purchase_order_id: optionalId,
      warehouse_id: optionalId,
      reason: z.string().max(5000),
      items: z
        .array(
          orderLine().extend({
            variant_id: optionalId,
            batch_id: optionalId,
            purchase_order_item_id: optionalId,
            unit_cost: money.min(0).nullish(),
            /** The numbers of the pieces that go. Pieces without one are not named. */
            serials: z.array(z.string().max(80)).max(5000).optional(),
          }),
        )
        .max(MOST_LINES),
      /** They are out of stock already, such as what a customer brought back broken. */
      written_off: z.boolean().optional(),
      before_count: beforeCount,
      custom_fields: customFieldValues.optional(),
    }),
  'purchasing.correctPrices': () =>
    z.object({
      purchase_order_id: id,
      /** The delivery whose invoice it is; none for all that have arrived. */
      goods_receipt_id: optionalId,
      reason: z.string().max(5000),
      /** `unit_cost` is the right price of one ordered unit. What is left out was right. */
      items: z
        .array(z.object({ item_id: id, unit_cost: money.min(0).nullish(), tax_rate: pct.nullish() }))
        .max(MOST_LINES),
    }),
  'purchasing.addCosts': () =>
    z.object({
      purchase_order_id: id,
      /** The delivery that it came for; none for all that have arrived. */
      goods_receipt_id: optionalId,
      supplier_id: id,
      reason: z.string().max(5000),
      /** Before tax; below 0, it is credited. */
      amount: money,
      tax_rate: pct.nullish(),
    }),
  'purchasing.changeSupplier': () => z.object({ id, supplier_id: id }),
  'purchasing.supplierReturns': () =>
    page.extend({ supplier_id: optionalId, purchase_order_id: optionalId }).default({}),
  'purchasing.getSupplierReturn': byId,

  'purchasing.reorderSuggestions': () =>
    z
      .object({ days: z.number().nullish(), coverDays: z.number().nullish(), supplier_id: optionalId })
      .default({}),
  'purchasing.draftReorders': () =>
    z.object({
      lines: z.array(orderLine().extend({ supplier_id: optionalId })).max(MOST_LINES),
      warehouse_id: optionalId,
    }),
  'purchasing.lastOrders': () =>
    z.object({ product_ids: z.array(id).max(MOST_LINES), supplier_id: optionalId }),

  'purchasing.importLines': () => {
    const cell = z.union([z.string().max(5000), z.number()]).nullish();
    const rows = z.array(z.record(z.string().max(200), cell)).max(MOST_LINES);
    const columns = z.record(z.string().max(40), z.string().max(200));
    return z.object({ rows, columns: columns.optional(), in_packs: z.boolean().optional() });
  },
  'purchasing.exportCsv': () => z.object({ template: z.boolean().optional(), id: optionalId }).default({}),
};
