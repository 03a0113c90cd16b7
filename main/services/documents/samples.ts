/** A sample of each kind of document, so that a paper can be tried before it is chosen. */

import type { Translator } from '../../../shared/i18n/translator.ts';
import type { PrintedDocument } from '../../../shared/printing/documentPaper.ts';
import type { PaperSize, ReceiptSettings } from '../../../shared/settings/receipt.ts';
import { type DocWords, docWords } from './docWords.ts';
import type { DocumentCurrency } from './format.ts';
import { renderShiftReport } from './shift/report.ts';
import { renderKitchenTicket } from './slips/kitchen.ts';

export type SampleDocumentInput = {
  business: { name: string; address?: string | null; phone?: string | null };
  currency: DocumentCurrency;
  receipt: ReceiptSettings;
  t?: Translator | null;
};

type Sample = SampleDocumentInput &
  Pick<DocWords, 't' | 'T'> & {
    paper: PaperSize;
    now: string;
    /** Minor units in one whole unit of the currency. */
    unit: number;
  };

const SAMPLES: ReadonlyMap<PrintedDocument, (sample: Sample) => string> = new Map([
  ['kitchen', kitchenTicket],
  ['shift', shiftReport],
]);

/** Null for a kind that has no sample. */
export function sampleDocumentHtml(
  kind: PrintedDocument,
  paper: PaperSize,
  input: SampleDocumentInput,
): string | null {
  const { t, T } = docWords(input.t);
  const now = new Date().toISOString();
  return SAMPLES.get(kind)?.({ ...input, t, T, paper, now, unit: 10 ** input.currency.decimals }) ?? null;
}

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
  const items = [
    {
      name: T('printing.sample.dish'),
      quantity: 2,
      note: T('printing.sample.dish_note'),
      modifiers_json: JSON.stringify([{ name: T('printing.sample.dish_extra') }]),
    },
    { name: T('printing.sample.side'), quantity: 1 },
  ];
  return renderKitchenTicket(ticket, items, paper, t, currency.timeZone);
}

function shiftReport({ business, paper, now, unit, currency, t, T }: Sample): string {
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
    sales: { count: 11, total: 200 * unit, discounts: 5 * unit, tax: 12 * unit },
    productsSold: [
      {
        name: T('printing.sample.item_large'),
        sku: 'SKU-001',
        quantity: 6,
        returned: 0,
        discounts: 5 * unit,
        total: 115 * unit,
        unit_price: 20 * unit,
      },
      {
        name: T('printing.sample.item_small'),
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
