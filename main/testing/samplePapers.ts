/** Inputs for the business papers with every optional value filled in. Tests take away what they don't want. */

import { createTranslator, type Translator } from '../../shared/i18n/translator.ts';
import {
  DEFAULT_RECEIPT_SETTINGS,
  type PaperSize,
  type ReceiptSettings,
} from '../../shared/settings/receipt.ts';
import { renderGiftCardHtml } from '../services/documents/account/giftCard.ts';
import {
  type PaymentReceiptContext,
  renderPaymentReceiptHtml,
} from '../services/documents/account/paymentReceipt.ts';
import { renderStatementHtml, type StatementContext } from '../services/documents/account/statement.ts';
import {
  type MeasurementCardInput,
  renderMeasurementCard,
} from '../services/documents/atelier/measurementCard.ts';
import { type OrderSlipInput, renderOrderSlip } from '../services/documents/atelier/orderSlip.ts';
import { renderWorkOrders, type WorkOrderInput } from '../services/documents/atelier/workOrders.ts';
import type { DocumentCurrency } from '../services/documents/format.ts';
import type { Letterhead } from '../services/documents/letterhead.ts';
import { type PayslipInput, renderPayslips } from '../services/documents/payslips.ts';
import { renderInvoiceHtml } from '../services/documents/quote/document.ts';
import type { DocumentContext } from '../services/documents/quoteContext.ts';
import { type PrintedRepairJob, renderJobCard } from '../services/documents/slips/jobCard.ts';
import { type PrintedLaundryTicket, renderLaundryTicket } from '../services/documents/slips/laundryTicket.ts';
import {
  renderStockIssueVoucher,
  type StockIssueVoucherInput,
} from '../services/documents/stockIssueVoucher.ts';

/**
 * Whatever is left out gets a default in `samplePapers`: A4, English, dollars in Lagos, one row in
 * each list, no suffix and unscaled amounts.
 */
export type PaperOptions = {
  paper?: PaperSize;
  /**
   * Spread over the defaults last, so a `paper_width` given here wins over `paper` in the
   * letterhead, while the papers that take `paper` directly keep that.
   */
  settings?: Partial<ReceiptSettings>;
  t?: Translator;
  currency?: DocumentCurrency;
  /** How many rows each list has. */
  lines?: number;
  /** Added to every text that somebody typed. */
  suffix?: string;
  /** Multiplies every amount. */
  scale?: number;
};

/** 2 March in the shop, which is in Lagos. */
const LATE = '2026-03-01T23:30:00.000Z';

/**
 * Builds the inputs once from a few shared pieces and wraps each renderer in a function that reads
 * them when it is called. A test can therefore change a returned input first and render it
 * afterwards. The pieces are shared by reference: a change inside `quote.customer` also shows in
 * `orderSlip.customer`, and one inside `house` shows on each paper that was given it.
 */
export function samplePapers(options: PaperOptions = {}) {
  const { paper = 'a4', t = createTranslator({ lang: 'en' }), lines = 1, suffix = '', scale = 1 } = options;
  const { currency = { symbol: '$', decimals: 2, locale: 'en-GB', timeZone: 'Africa/Lagos' } } = options;
  // Codes, dates, phone numbers and some short names don't pass through here, so a long suffix
  // leaves them as they are.
  const text = (typed: string) => typed + suffix;
  // Rows count from 1, so the number can serve as an id. With `lines` at 3 the quote gets KET-1,
  // KET-2 and KET-3, and with 0 the list is empty.
  const list = <Row>(row: (i: number) => Row) => Array.from({ length: lines }, (_, i) => row(i + 1));
  // `Object.fromEntries` forgets which keys there were, so the cast restores them for the typed
  // contexts. Nothing is rounded: a scale of 1000 turns 2900 into 2,900,000, but a fractional
  // scale can leave fractions of the smallest unit.
  const amounts = <Amounts extends Record<string, number>>(values: Amounts) =>
    Object.fromEntries(Object.entries(values).map(([name, value]) => [name, value * scale])) as Amounts;

  const house = { name: text('Corner Shop'), address: text('12 Market Road'), phone: '+234 800 123' };
  const customer = {
    name: text('Amina Yusuf'),
    phone: '+234 801 555',
    email: 'amina@example.com',
    address: text('4 Hill Street'),
  };
  // The same customer under the flat names that the tickets, jobs and orders use.
  const client = { customer_name: customer.name, customer_phone: customer.phone };
  // Spread into the quote, the statement, the payment receipt and the gift card, which thus share
  // one set of settings and one organization object.
  const head: Letterhead = {
    t,
    currency,
    organization: { ...house, email: 'shop@example.com', tax_id: 'TX-9' },
    settings: {
      ...DEFAULT_RECEIPT_SETTINGS,
      paper_width: paper,
      footer: text('Thank you'),
      ...options.settings,
    },
    branding: { logo_path: null, show_on_receipt: false },
    branch: text('Main'),
  };

  // The totals fit one row: 2 x 1500 is 3000, less 500 is 2500, plus 16% tax of 400 is 2900. More
  // rows don't raise them, so with a larger `lines` the items no longer add up to the totals.
  const quote: DocumentContext = {
    ...head,
    paper,
    customer,
    preparedBy: text('Ada'),
    payment: null,
    invoice: {
      invoice_no: 'INV-2026-000001',
      effective_status: 'sent',
      issue_date: '2026-03-01',
      valid_until: '2026-03-15',
      note: text('Delivered free'),
      receipt_no: null,
      cancel_reason: null,
      ...amounts({ subtotal: 3000, discount_total: 500, tax_total: 400, total: 2900 }),
    },
    items: list((i) => ({
      name: text('Kettle'),
      sku: `KET-${i}`,
      note: text('Blue'),
      quantity: 2,
      tax_rate: 16,
      ...amounts({ unit_price: 1500, discount_amount: 500, tax_amount: 400, line_total: 2900 }),
    })),
  };

  // The 600 owed is the open sale's 1000 less the 400 paid, all in the youngest ageing column. It
  // stays 600 however many rows there are, and the payments stop at ten. The due date is a time
  // late on 31 March in UTC, which is already 1 April in Lagos.
  const account: StatementContext['customers'][number] = {
    ...customer,
    code: 'CUS-00001',
    balance: 600 * scale,
    account_balance: 600 * scale,
    cheques: 250 * scale,
    ageing: amounts({ b0_30: 600, b31_60: 0, b61_90: 0, b90_plus: 0 }),
    open: list((id) => ({
      id,
      receipt_no: 'SALE-000001',
      invoice_id: 1,
      invoice_no: 'INV-2026-000001',
      sale_date: '2026-03-01',
      due_date: '2026-03-31T23:30:00.000Z',
      status: 'part_paid',
      source: 'pos',
      carrier_collects: false,
      ...amounts({ total: 1000, paid_total: 400, balance_due: 600 }),
    })),
    payments: list((id) => ({
      id,
      receipt_no: 'RCV-000001',
      created_at: LATE,
      method: text('Cash'),
      amount: 400 * scale,
    })).slice(0, 10),
  };
  // Dated before the open sale falls due, which agrees with the empty older columns of the ageing.
  const statement: StatementContext = { ...head, date: '2026-03-20', customers: [account] };

  // Paying 400 leaves 600, both for the customer and for each sale it was allocated to, as in the
  // statement. The allocations use the row number as the id of the sale.
  const paymentReceipt: PaymentReceiptContext = {
    ...head,
    copyLabel: 'REPRINT',
    payment: {
      id: 1,
      receipt_no: 'RCV-000001',
      customer_id: 1,
      customer_name: customer.name,
      method: text('Transfer'),
      reference: text('TRF-7'),
      created_at: LATE,
      cashier_name: text('Ada'),
      is_voided: 0,
      branch_id: null,
      ...amounts({ amount: 400, balance_after: 600 }),
      allocations: list((sale_id) => ({
        sale_id,
        receipt_no: 'SALE-000001',
        ...amounts({ amount: 400, balance_after: 600 }),
      })),
    },
  };

  const giftCard = {
    code: 'GC-PYCU427AXYX3',
    kind: 'gift' as const,
    expires_at: '2026-12-31',
    customer_name: customer.name,
    ...amounts({ balance: 2000 }),
  };

  // The four quantities of a row differ, so a swapped column would show. A third has no end in
  // decimals and the unit cost has a half, so both need formatting before they fit a cell.
  const voucher: StockIssueVoucherInput = {
    t,
    paper,
    currency,
    business: house,
    consumed: false,
    show_cost: true,
    issue: {
      issue_no: 'SIV-000001',
      status_label: 'Received',
      purpose: 'sales',
      from_warehouse_name: text('Main store'),
      destination: text('Shop floor'),
      department: 'Bakery',
      note: text('Keep dry'),
      discrepancy_note: text('One bag torn'),
      needed_by: '2026-03-05',
      created_at: LATE,
      approved_at: LATE,
      issued_at: LATE,
      received_at: LATE,
      requested_by_name: text('Rita'),
      approved_by_name: 'Ada',
      issued_by_name: 'Isa',
      collector: 'Chidi',
      received_by_name: 'Remi',
    },
    items: list(() => ({
      name: text('Flour'),
      sku: 'FLO-1',
      batch_no: 'B7',
      unit: 'cup',
      quantity_requested: 40,
      quantity_issued: 30,
      quantity_received: 27.5,
      quantity_returned: 1 / 3,
      unit_cost: 12.5 * scale,
    })),
  };

  // 1600 and the express fee of 800, less 100, make 2300, and the deposit of 500 leaves 1800 to
  // pay.
  const laundryTicket: PrintedLaundryTicket = {
    ...client,
    ticket_no: 'LND-000001',
    received_at: LATE,
    expected_at: LATE,
    special_instructions: text('No starch'),
    ...amounts({
      subtotal: 1600,
      express_fee: 800,
      discount: 100,
      total: 2300,
      deposit: 500,
      balance_due: 1800,
    }),
  };
  // Handed to the renderer beside the ticket and not inside it. Each row costs 1600, so the
  // ticket's subtotal agrees with a single row.
  const garments = list((i) => ({
    quantity: 2,
    garment_name: text('Shirt'),
    service_name: 'Wash',
    color: 'White',
    stain_notes: text('Ink'),
    tag_no: `T-${i}`,
    line_total: 1600 * scale,
  }));

  // Parts for 2000 and labour for 1000 make 3000, which is all still due because the deposit is
  // zero.
  const job: PrintedRepairJob = {
    ...client,
    job_no: 'JOB-000001',
    status: 'awaiting_approval',
    device_type: text('Phone'),
    brand: 'Acme',
    model: 'X1',
    serial_no: 'SN-1',
    imei: '356938035643809',
    received_at: LATE,
    promised_at: LATE,
    technician_name: text('Tunde'),
    complaint: text('Screen cracked'),
    accessories: text('Charger'),
    diagnosis: text('New screen'),
    ...amounts({ parts_total: 2000, labour_charge: 1000, total: 3000, deposit: 0, balance_due: 3000 }),
  };
  const parts = list(() => ({ quantity: 1, name: text('Screen'), line_total: 2000 * scale }));

  // Gives 98.5, 99, 99.5 and 100, so whole numbers and halves both occur. The measurement card
  // shows them as centimetres and the work order as inches, without any conversion between the
  // two.
  const values = ['Chest', 'Waist', 'Hip', text('Shoulder to knee')].map((label, i) => ({
    label,
    value: 98.5 + i / 2,
  }));
  const measurementCard: MeasurementCardInput = {
    house,
    values,
    client: { ...customer, code: 'CUS-00001' },
    profile: text('Self'),
    garment: text('Kaftan'),
    version: {
      version_no: 2,
      unit: 'cm',
      measured_at: LATE,
      measured_by_name: text('Ada'),
      notes: text('Loose fit'),
    },
  };

  // Shared by the work order and the order slip, so that both tell of the same order.
  const order = { order_no: 'ORD-000001', priority: 'rush', expected_at: LATE };
  const garment = {
    garment_type: text('Agbada'),
    style_description: text('Three piece'),
    quantity: 1,
    fabric: text('Silk'),
  };
  // Holds no amount and no list made with `lines`, so of the options for contents just `suffix`
  // reaches it.
  const workOrder: WorkOrderInput = {
    house,
    order: {
      ...order,
      ...client,
      order_type: 'aso_ebi',
      occasion: text('Wedding'),
      event_date: '2026-04-04',
      designer_name: text('Ada'),
    },
    line: {
      ...garment,
      work_order_code: 'ORD-000001-1',
      lining: text('Satin'),
      interlining: text('Canvas'),
      trims: text('Buttons'),
      embellishments: text('Beads'),
    },
    measurements: { unit: 'in', version_no: 2, values },
    stages: ['Cutting', 'Sewing', text('Finishing')].map((label) => ({ label })),
    adjustments: [text('Take in the waist')],
  };
  // 10,000 with a surcharge of 2000, less 500, is 11,500, and the 4000 paid leaves 7500. The
  // required deposit of 5000 is more than what was paid, so 1000 of it is still open.
  const orderSlip: OrderSlipInput = {
    house,
    customer,
    currency,
    order: {
      ...order,
      order_date: LATE,
      status: 'open',
      ...amounts({
        subtotal: 10_000,
        surcharge: 2000,
        discount: 500,
        total: 11_500,
        paid: 4000,
        balance_due: 7500,
        deposit_required: 5000,
      }),
    },
    lines: list(() => ({ ...garment, line_total: 10_000 * scale })),
    payments: [{ created_at: LATE, kind: 'deposit', method_name: text('Cash'), amount: 4000 * scale }],
    track_url: 'https://example.com/track/ORD-000001',
  };

  // Salary, piece earnings and the Transport component make the gross: 90,000 + 6000 + 5000 =
  // 101,000, with the unpaid leave not taken off again. Tax, the worker's pension, other
  // deductions and advances then leave 83,000. The employer's pension is no part of that sum. The
  // figures for the year are three such months, as 3 x 83,000 = 249,000.
  const payslip: PayslipInput = {
    house,
    currency,
    run: {
      run_no: 'PAY-000001',
      period_from: '2026-03-01',
      period_to: '2026-03-31',
      rules_label: text('Rules of 2026'),
    },
    worker: {
      name: text('Bola Ade'),
      role: text('Tailor'),
      employee_no: 'E-7',
      pension_pin: 'PEN1',
      pension_pfa: text('Trust'),
      bank: text('Bank ••••1234'),
    },
    line: amounts({
      salary: 90_000,
      unpaid_leave: 10_000,
      piece_earnings: 6000,
      gross: 101_000,
      tax: 7000,
      pension_employee: 8000,
      other_deductions: 1000,
      advances: 2000,
      net: 83_000,
      pension_employer: 10_000,
    }),
    components: [
      { name: text('Transport'), kind: 'earning', amount: 5000 * scale },
      { name: text('Union dues'), kind: 'deduction', amount: 1000 * scale },
    ],
    ytd: amounts({ gross: 303_000, tax: 21_000, pension: 24_000, housing_fund: 0, net: 249_000 }),
    tax_name: 'PAYE',
    note: text('Paid on the 28th'),
    pieces: [{ stage: text('Sewing'), count: 3, earnings: 6000 * scale }],
  };

  // Six inputs are handed out for tests to change. The other five papers can be had through
  // `render` alone, and vary with the options.
  return {
    quote,
    statement,
    voucher,
    workOrder,
    orderSlip,
    payslip,
    render: {
      quote: () => renderInvoiceHtml(quote),
      statement: () => renderStatementHtml(statement),
      paymentReceipt: () => renderPaymentReceiptHtml(paymentReceipt),
      giftCard: () => renderGiftCardHtml({ ...head, card: giftCard }),
      voucher: () => renderStockIssueVoucher(voucher),
      // Paper, language and currency are passed beside the data here, so they come from the
      // options and not from any returned input.
      laundryTicket: () => renderLaundryTicket(laundryTicket, garments, house, currency, paper, t),
      jobCard: () => renderJobCard(job, parts, house, currency, paper, t),
      measurementCard: () => renderMeasurementCard(measurementCard, paper, t, currency),
      // The renderer takes a list, of which this is the single entry.
      workOrder: () => renderWorkOrders([workOrder], paper, t, currency),
      orderSlip: () => renderOrderSlip(orderSlip, paper, t),
      // Takes no paper size, so `paper` makes no difference to a payslip.
      payslip: () => renderPayslips([payslip], t),
    },
  };
}
