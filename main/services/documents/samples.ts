/** A sample of each kind of document, so that a paper can be tried before it is chosen. */

import type { Translator } from '../../../shared/i18n/translator.ts';
import { roundMoney } from '../../../shared/money.ts';
import type { PrintedDocument } from '../../../shared/printing/documentPaper.ts';
import type { PaperSize, ReceiptSettings } from '../../../shared/settings/receipt.ts';
import { renderOrderSlip } from './atelier/orderSlip.ts';
import { type DocWords, docWords } from './docWords.ts';
import type { DocumentCurrency } from './format.ts';
import { renderInvoiceHtml } from './quote/document.ts';
import { renderShiftReport } from './shift/report.ts';
import { renderJobCard } from './slips/jobCard.ts';
import { renderKitchenTicket } from './slips/kitchen.ts';
import { renderStockIssueVoucher } from './stockIssueVoucher.ts';

/**
 * What the caller has to know: the business, its currency and its receipt settings. Without a
 * translator the words come from the default of `docWords`.
 */
export type SampleDocumentInput = {
  business: { name: string; address?: string | null; phone?: string | null };
  currency: DocumentCurrency;
  receipt: ReceiptSettings;
  t?: Translator | null;
};

/**
 * What each sample function receives: the caller's input, with the translation settled and the
 * paper, time and unit added.
 */
type Sample = SampleDocumentInput &
  Pick<DocWords, 't' | 'T'> & {
    paper: PaperSize;
    /**
     * One ISO timestamp for the whole document, so that dates such as opened and closed or issued
     * and valid until are the same.
     */
    now: string;
    /** Minor units in one whole unit of the currency. */
    unit: number;
  };

/**
 * The record type demands an entry for each kind of printed document, so a new kind does not
 * compile until it has a sample. The invoice kind is shown as a quote.
 */
const SAMPLES: Readonly<Record<PrintedDocument, (sample: Sample) => string>> = {
  kitchen: kitchenTicket,
  service: jobCard,
  shift: shiftReport,
  invoice: quote,
  stock_issue: stockIssueVoucher,
  fashion: orderSlip,
};

/**
 * Picks the sample function by kind and hands it the completed input. The function makes up a
 * record and passes it to a document renderer, so the trial goes through that renderer's own
 * layout.
 */
export function sampleDocumentHtml(
  kind: PrintedDocument,
  paper: PaperSize,
  input: SampleDocumentInput,
): string {
  const { t, T } = docWords(input.t);
  const now = new Date().toISOString();
  // The input is spread first so that the settled `t` replaces the optional one. The unit is 100
  // for two decimals and 1 for none; amounts below are whole units times this.
  return SAMPLES[kind]({ ...input, t, T, paper, now, unit: 10 ** input.currency.decimals });
}

/**
 * Shows a dish with a note and an extra beside a plain side dish, so both a full and a bare line
 * can be judged.
 */
function kitchenTicket({ paper, now, currency, t, T }: Sample): string {
  const ticket = {
    ticket_no: 'KT-SAMPLE',
    order_no: 'ORD-SAMPLE',
    order_id: 1,
    created_at: now,
    station: T('printing.sample.station'),
    table_name: T('printing.sample.table'),
    waiter_name: T('printing.sample.waiter'),
  };
  // Modifiers are given as JSON text, not as a list, hence the `stringify`. The second item leaves
  // out note and modifiers.
  const items = [
    {
      name: T('printing.sample.dish'),
      quantity: 2,
      note: T('printing.sample.dish_note'),
      modifiers_json: JSON.stringify([{ name: T('printing.sample.dish_extra') }]),
    },
    { name: T('printing.sample.side'), quantity: 1 },
  ];
  return renderKitchenTicket(ticket, items, paper, t, currency);
}

/**
 * The sums have to agree by hand: parts 20 and labour 10 make 30, and a deposit of 10 leaves 20.
 * Change one and the others must follow.
 */
function jobCard({ business, paper, now, unit, currency, t, T }: Sample): string {
  const job = {
    job_no: 'JOB-SAMPLE',
    status: 'received',
    received_at: now,
    customer_name: T('printing.sample.customer'),
    customer_phone: '0800 000 0000',
    device_type: T('printing.sample.device'),
    brand: 'Sample',
    model: 'X1',
    accessories: T('printing.sample.accessories'),
    complaint: T('printing.sample.complaint'),
    parts_total: 20 * unit,
    labour_charge: 10 * unit,
    total: 30 * unit,
    deposit: 10 * unit,
    balance_due: 20 * unit,
  };
  return renderJobCard(job, [], business, currency, paper, t);
}

/**
 * A shift whose figures balance, so the report shows no cash difference: a float of 50 and cash
 * sales of 120 make the 170 both expected and counted.
 */
function shiftReport({ business, paper, now, unit, currency, t, T }: Sample): string {
  // Several totals are tied together. Cash 120 and card 80 make the 200 of sales, as do the
  // products' 115 and 85; the counts 8 and 3 make 11. The first product is 6 × 20 less a discount
  // of 5. Lists without entries are given as empty arrays.
  const report = {
    organization: { name: business.name },
    shift: {
      id: 1,
      opened_at: now,
      closed_at: now,
      opening_float: 50 * unit,
      actual_cash: 170 * unit,
      cashier_name: T('printing.sample.cashier'),
      note: null,
    },
    byMethod: [
      { name: T('printing.sample.cash'), kind: 'cash', amount: 120 * unit, count: 8 },
      { name: T('printing.sample.card'), kind: 'card', amount: 80 * unit, count: 3 },
    ],
    foreignCash: [],
    sales: { count: 11, total: 200 * unit, discounts: 5 * unit, tax: 12 * unit },
    productsSold: [
      {
        name: T('printing.sample.item_large'),
        source_kind: null,
        sku: 'SKU-001',
        quantity: 6,
        returned: 0,
        discounts: 5 * unit,
        total: 115 * unit,
        unit_price: 20 * unit,
      },
      {
        name: T('printing.sample.item_small'),
        source_kind: null,
        sku: 'SKU-002',
        quantity: 5,
        returned: 1,
        discounts: 0,
        total: 85 * unit,
        unit_price: 17 * unit,
      },
    ],
    cashSales: 120 * unit,
    expectedCash: 170 * unit,
    cashIn: 0,
    cashOut: 0,
    refunds: 0,
    voided: { count: 0, total: 0 },
    practised: { count: 0, total: 0 },
    discarded: { count: 0, total: 0 },
    belowShelf: [],
    giftCards: [],
    deposits: { count: 0, total: 0, byMethod: [] },
    movements: [],
    categoriesSold: [],
    givenAway: [],
    refundList: [],
    voidList: [],
    accountPayments: [],
    expenseList: [],
  };
  return renderShiftReport(report, currency, paper, t);
}

function quote({ business, receipt, paper, now, unit, currency, t, T }: Sample): string {
  // 7.5% of 45 is 3.375, which needs rounding in most currencies: with three decimals it is
  // exactly 3375, but with two it would be 337.5.
  const tax = roundMoney(3.375 * unit);
  // Built from the rounded tax, and used for both the document and its only line, so the two
  // cannot differ by a minor unit.
  const total = 45 * unit + tax;
  // With no payment, receipt number or cancel reason, the document stays an open quote. The logo
  // is switched off and no branch is given.
  return renderInvoiceHtml({
    t,
    paper,
    currency,
    organization: business,
    settings: receipt,
    branding: { logo_path: null, show_on_receipt: false },
    branch: null,
    customer: { name: T('printing.sample.customer') },
    preparedBy: T('printing.sample.cashier'),
    payment: null,
    invoice: {
      invoice_no: 'QUO-SAMPLE',
      effective_status: 'sent',
      issue_date: now,
      valid_until: now,
      subtotal: 45 * unit,
      discount_total: 0,
      tax_total: tax,
      total,
      note: null,
      receipt_no: null,
      cancel_reason: null,
    },
    items: [
      {
        name: T('printing.sample.item'),
        sku: 'SAMPLE-1',
        note: null,
        quantity: 3,
        unit_price: 15 * unit,
        discount_amount: 0,
        tax_rate: 7.5,
        tax_amount: tax,
        line_total: total,
      },
    ],
  });
}

/**
 * An issue that has left the store but has not arrived: 4 requested, 4 issued, none received or
 * returned.
 */
function stockIssueVoucher({ business, paper, now, unit, currency, t, T }: Sample): string {
  const issue = {
    issue_no: 'SIV-SAMPLE',
    status_label: T('printing.sample.issued'),
    purpose: 'sales',
    from_warehouse_name: T('printing.sample.main_store'),
    destination: T('printing.sample.shop_floor'),
    created_at: now,
    requested_by_name: T('printing.sample.requester'),
    issued_at: now,
    issued_by_name: T('printing.sample.store_keeper'),
  };
  const item = {
    name: T('printing.sample.item'),
    sku: 'SAMPLE-1',
    unit: T('printing.sample.box'),
    quantity_requested: 4,
    quantity_issued: 4,
    quantity_received: 0,
    quantity_returned: 0,
    unit_cost: 10 * unit,
  };
  // The item carries a unit cost, but `show_cost` is false, so the voucher is asked for without
  // costs.
  return renderStockIssueVoucher({
    business,
    issue,
    items: [item],
    consumed: false,
    show_cost: false,
    currency,
    paper,
    t,
  });
}

/**
 * A half-paid order: of 100, the required deposit of 50 is paid and 50 is still due.
 */
function orderSlip({ business, paper, now, unit, currency, t, T }: Sample): string {
  const order = {
    order_no: 'ORD-SAMPLE',
    order_date: now,
    priority: 'normal',
    status: 'open',
    subtotal: 100 * unit,
    surcharge: 0,
    discount: 0,
    total: 100 * unit,
    paid: 50 * unit,
    balance_due: 50 * unit,
    deposit_required: 50 * unit,
  };
  // The only garment, so its line total has to equal the order's subtotal of 100. The garment type
  // is a fixed word, while style and fabric are translated.
  const garment = {
    garment_type: 'Agbada',
    style_description: T('printing.sample.style'),
    fabric: T('printing.sample.own_fabric'),
    quantity: 1,
    line_total: 100 * unit,
  };
  const customer = { name: T('printing.sample.client') };
  // This renderer takes the business as `house` and the records in one object, with paper and
  // translator following separately.
  return renderOrderSlip(
    { house: business, order, customer, lines: [garment], payments: [], currency },
    paper,
    t,
  );
}
