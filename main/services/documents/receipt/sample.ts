/*
 * Makes up a complete sale in the shape the receipt renderers take, without reading a stored one.
 * Fixed lines are scaled to the currency's minor units and turned into items, and the sale's
 * totals are then summed from those items, so the figures agree with each other. Business,
 * settings and currency come from the caller, while names missing from the input fall back to
 * translated sample words.
 */
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { roundHalfUp } from '../../../../shared/rounding.ts';
import type { ReceiptContext, ReceiptItem, SaleWithNames } from '../../sales/records.ts';
import { docWords } from '../docWords.ts';

export type SampleReceiptInput = Pick<ReceiptContext, 'settings' | 'organization' | 'currency'> & {
  t?: Translator | null;
  branding?: ReceiptContext['branding'] | null;
  cashier?: string | null;
  branch?: string | null;
};

/** Amounts are in whole units of the currency. */
const LINES = [
  { name: 'printing.sample.item_large', quantity: 2, price: 15, taxRate: 7.5, discount: 1.5 },
  { name: 'printing.sample.item_small', quantity: 1, price: 4, taxRate: 0, discount: 0 },
  { name: 'printing.sample.service', quantity: 1, price: 25, taxRate: 5, discount: 0 },
] as const;

/** A made-up sale for the preview and the test print. */
export function sampleReceiptContext(input: SampleReceiptInput): ReceiptContext {
  const { t, T } = docWords(input.t);
  // Minor units in one whole unit: 100 for two decimals, 1 for none. The rendered amounts are all
  // built on it.
  const unit = 10 ** input.currency.decimals;
  const items = LINES.map((line, i) => sampleItem(line, i + 1, T(line.name), unit));
  // An empty cashier name also falls back to the sample one.
  const cashier = input.cashier || T('printing.sample.cashier');
  const sale = sampleSale(items, unit, cashier);
  // One cash payment covers the sale, and there are no returns or work. The copy label is always
  // set, so the receipt is marked as a sample.
  return {
    t,
    sale,
    items,
    payments: [
      {
        method_name: T('printing.sample.cash'),
        method_code: 'cash',
        amount: sale.paid_total,
        reference: null,
      },
    ],
    returns: [],
    work: [],
    organization: input.organization,
    settings: input.settings,
    branding: input.branding ?? { logo_path: null, show_on_receipt: false },
    currency: input.currency,
    cashier,
    customer: { name: T('printing.sample.customer'), phone: null, loyalty_points: 120 },
    branch: input.branch ?? null,
    copyLabel: T('printing.receipt.sample'),
  };
}

function sampleItem(line: (typeof LINES)[number], id: number, name: string, unit: number): ReceiptItem {
  const price = line.price * unit;
  // Rounded because a fraction may not fit the currency: 1.5 is 150 with two decimals, but becomes
  // 2 with none.
  const discount = roundHalfUp(line.discount * unit);
  // Already net of the discount, though before tax. With two decimals the first line gives 1500 ×
  // 2 − 150 = 2850.
  const gross = price * line.quantity - discount;
  // Tax is worked out after the discount: 7.5% of 2850 is 213.75, rounded to 214, which makes the
  // line total 3064.
  const tax = roundHalfUp((gross * line.taxRate) / 100);
  return {
    id,
    sale_id: 0,
    name,
    sku: `SAMPLE-${id}`,
    quantity: line.quantity,
    unit_price: price,
    cost_price: roundHalfUp(price * 0.7),
    line_cost: null,
    own_discount: discount,
    discount_amount: discount,
    points_discount: 0,
    tax_rate: line.taxRate,
    tax_amount: tax,
    line_total: gross + tax,
    returned_quantity: 0,
    is_comp: 0,
    serials: [],
    unit: null,
    product_id: null,
    variant_id: null,
    batch_id: null,
    note: null,
    modifiers_json: null,
    discount_reason: null,
    approved_by: null,
    promotion_id: null,
    source_kind: null,
    source_id: null,
    source_part: null,
    source_uuid: null,
    staff_user_id: null,
  };
}

function sampleSale(items: ReceiptItem[], unit: number, cashier: string): SaleWithNames {
  const sum = (of: (item: ReceiptItem) => number) => items.reduce((total, item) => total + of(item), 0);
  const total = sum((item) => item.line_total);
  // Cash is rounded up to the next ten whole units, so that change usually shows. With two
  // decimals a total of 6089 is paid with 7000 and leaves 911; with none the total is exactly 60
  // and no change is due.
  const paid = Math.ceil(total / (10 * unit)) * 10 * unit;
  const now = new Date().toISOString();
  // The subtotal is before discount and tax, so with two decimals 5900 − 150 + 339 gives the total
  // of 6089. The sale date is the UTC day of the timestamp.
  return {
    id: 0,
    uuid: '',
    receipt_no: 'SAMPLE-000001',
    status: 'completed',
    source: 'pos',
    subtotal: sum((item) => item.unit_price * item.quantity),
    discount_total: sum((item) => item.discount_amount),
    points_discount: 0,
    tax_total: sum((item) => item.tax_amount),
    cost_total: sum((item) => item.cost_price * item.quantity),
    total,
    paid_total: paid,
    change_due: paid - total,
    balance_due: 0,
    credit_used: 0,
    sale_date: now.slice(0, 10),
    created_at: now,
    updated_at: now,
    cashier_name: cashier,
    sync_status: 'local',
    server_version: 0,
    customer_name: null,
    customer_id: null,
    user_id: null,
    shift_id: null,
    warehouse_id: null,
    note: null,
    source_ref_id: null,
    idempotency_key: null,
    voided_at: null,
    void_reason: null,
    voided_by: null,
    deleted_at: null,
    device_id: null,
    branch_id: null,
    created_by_user_id: null,
    updated_by_user_id: null,
    discount_reason: null,
    discount_approved_by: null,
    due_date: null,
    state_rank: 0,
    points_earned: 0,
    points_redeemed: 0,
    settled_lines: null,
    held_no: null,
    details_at: null,
    sent_at: null,
    paid_on_delivery: null,
  };
}
