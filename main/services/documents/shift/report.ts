/*
 * Turns the figures of one cash shift into a printable HTML page. The figures arrive ready in the
 * context; the code picks, signs, words and orders them, and adds up little beyond takings and
 * product totals. One report object, joining the context with the wording, the currency and a
 * clock, is handed to each section function, which returns its content or something empty. The
 * page builder then sets a rule above each section that has content and wraps the lot in the style
 * chosen for the paper.
 */
import { localTime } from '../../../../shared/days.ts';
import { shiftDurationIn } from '../../../../shared/durations.ts';
import { type HtmlContent, html } from '../../../../shared/html.ts';
import { sayAgain } from '../../../../shared/i18n/sayAgain.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { paperSpec } from '../../../../shared/printing/paper.ts';
import type { PaperSize, ReceiptSettings } from '../../../../shared/settings/receipt.ts';
import type { ProductSold, ShiftReport, ShiftRow, TenderTotal } from '../../cash/records.ts';
import { type Wording, wording } from '../docWords.ts';
import { type DocumentCurrency, fmt } from '../format.ts';
import {
  businessContact,
  type DocumentOrganization,
  type Letterhead,
  resolveReceiptLogo,
} from '../letterhead.ts';
import { documentPage, dotted, isEmpty, line, row, table, typed } from '../page.ts';
import { type HeadBlock, styleOf } from './style.ts';

/**
 * The shift is narrowed to the seven fields printed here, so a caller need not supply a full row.
 * The stored duration is left out because the page works it out from the two times.
 */
export type ShiftReportContext = Omit<ShiftReport, 'shift' | 'duration_minutes'> & {
  shift: Pick<
    ShiftRow,
    'id' | 'cashier_name' | 'opened_at' | 'closed_at' | 'opening_float' | 'actual_cash' | 'note'
  >;
  organization: DocumentOrganization;
  receipt?: ReceiptSettings | null;
  branding?: Letterhead['branding'] | null;
};

/**
 * What the section functions share. Each takes from it just the names it needs, so a new figure in
 * the context reaches them without another parameter.
 */
type Report = ShiftReportContext & Wording & { currency: DocumentCurrency; clock(at: string | null): string };

/** Times of day are those of the currency's time zone. */
export function renderShiftReport(
  context: ShiftReportContext,
  currency: DocumentCurrency,
  paper?: PaperSize | null,
  t?: Translator | null,
): string {
  // Null, empty and unreadable times end as a dash; the parse check comes first so that localTime
  // is called just with a time that can be read.
  const clock = (at: string | null) =>
    at && !Number.isNaN(Date.parse(at)) ? localTime(at, currency.timeZone) : '—';
  // Spread order matters: the wording overrides context fields of the same name, and currency and
  // clock override both.
  const report: Report = { ...context, ...wording({ t, currency }), currency, clock };
  const { shift, T } = report;
  // The same spec decides the style sheet and the shape of the product table, so the two agree on
  // whether this is a roll or a sheet.
  const spec = paperSpec(paper);
  const { css, head } = styleOf(context.receipt, spec, report);
  const blocks = headBlocks(report);
  // The rule belongs to the section below it and is dropped with it. A shift without expenses
  // therefore shows one rule between its neighbours, not two in a row.
  const ruled = (...sections: HtmlContent[]) =>
    sections.map((section) => !isEmpty(section) && html`<hr>${section}`);

  // Array order is print order. The verdict stands outside the ruled groups because its box has a
  // border of its own.
  const body = [
    line(
      'centre',
      head.map((block) => blocks[block]),
    ),
    line('centre muted', T('printing.shift.report')),
    ruled(
      shiftFacts(report),
      sales(report),
      products(report, spec.thermal),
      categories(report),
      table('figures', tenderRows(report.byMethod, report)),
      deposits(report),
      drawer(report),
      foreignCash(report),
      accountPayments(report),
      expenses(report),
      review(report),
      belowShelf(report),
      giftCards(report),
      movements(report),
    ),
    line('box big centre', verdict(report)),
    ruled(
      line('muted', shift.note && typed(shift.note)),
      line('centre muted signature', T('printing.shift.counted_by')),
    ),
  ];
  return documentPage(report, {
    title: T('printing.shift.title', { id: String(shift.id) }),
    css,
    body: html`<main>${body}</main>`,
  });
}

/**
 * Prepares the content of every head block, printed or not; the head list from styleOf picks and
 * orders them. The Record type makes the compiler ask for an entry here when a block is added.
 */
function headBlocks({ organization, receipt, branding, ltr, T }: Report): Record<HeadBlock, HtmlContent> {
  // Without receipt settings there is no logo, even if the organization has one.
  const logo = receipt && resolveReceiptLogo(receipt, branding, organization.logo_path);
  const { address, phone, tax_id } = businessContact(organization, receipt);
  return {
    logo: logo && html`<img class="logo" src="${logo}" alt="">`,
    business: [
      line('brand', typed(organization.name)),
      line('muted', organization.branch_line && typed(organization.branch_line)),
    ],
    contact: [line('muted', address && typed(address)), line('muted', phone && ltr(phone))],
    tax_id: line('muted', tax_id && T('printing.receipt.tax_id', { id: ltr(tax_id) })),
  };
}

/** A table under a heading, or nothing without rows. */
function headed(title: string, rows: HtmlContent, className = 'heading'): HtmlContent {
  // Gives false without rows, which lets review fall back to another line with ||.
  return !isEmpty(rows) && [line(className, title), table('figures', rows)];
}

/** A label of several facts, each keeping its own direction. */
function label(...facts: (string | false | null)[]): HtmlContent {
  // Missing facts pass through untouched, so that typed is called just on text that is there.
  return dotted(...facts.map((fact) => fact && typed(fact)));
}

function sum<Row>(rows: readonly Row[], of: (row: Row) => number): number {
  return rows.reduce((total, each) => total + of(each), 0);
}

function shiftFacts({ shift, clock, date, t, ltr, T }: Report): HtmlContent {
  // An open shift has no closing time: the date is left out and the clock supplies the dash.
  const moment = (at: string | null) => dotted(at && typed(date(at)), clock(at));
  const duration = shiftDurationIn(t, shift.opened_at, shift.closed_at, new Date());
  return table('facts', [
    row(T('printing.shift.shift'), ltr(`#${shift.id}`)),
    row(T('printing.shift.cashier'), typed(shift.cashier_name || '—')),
    row(T('printing.shift.opened'), moment(shift.opened_at)),
    row(T('printing.shift.closed'), moment(shift.closed_at)),
    row(T(shift.closed_at ? 'printing.shift.duration' : 'printing.shift.open_for'), typed(duration)),
  ]);
}

function sales({ sales, voided, practised, discarded, byMethod, money, T }: Report): HtmlContent {
  // Takings are summed from the payment methods, the same list that the tender table prints, so
  // the two agree: 120 in cash and 30 by card give 150. Voided, practised and discarded sales
  // appear when there are some, and are not subtracted here.
  return table('figures', [
    row(T('printing.shift.sales'), sales.count),
    row(T('printing.shift.takings'), money(sum(byMethod, (method) => method.amount))),
    row(T('printing.shift.discounts'), money(sales.discounts)),
    row(T('printing.shift.tax'), money(sales.tax)),
    voided.count > 0 && row(T('printing.shift.voided', { count: voided.count }), money(voided.total)),
    practised.count > 0 &&
      row(T('pos.shift_breakdown.practised', { count: practised.count }), money(practised.total)),
    discarded.count > 0 &&
      row(T('pos.shift_breakdown.discarded', { count: discarded.count }), money(discarded.total)),
  ]);
}

function products({ productsSold, money, qty, t, T }: Report, roll: boolean): HtmlContent {
  if (productsSold.length === 0) return null;
  // Names with a source_kind go through sayAgain for the report's language; others print as
  // stored. Discount and return notes appear for amounts above zero.
  const name = (product: ProductSold) => [
    typed(product.source_kind ? sayAgain(t, product.name) : product.name),
    line(
      'note',
      label(
        product.sku,
        product.discounts > 0 && T('printing.shift.product_discount', { amount: money(product.discounts) }),
        product.returned > 0 && T('printing.shift.product_returned', { qty: qty(product.returned) }),
      ),
    ),
  ];
  // A null price prints as blank, not as zero.
  const price = ({ unit_price }: ProductSold) => (unit_price === null ? '' : money(unit_price));
  // A roll is too narrow for four columns, so a product takes two rows: its name across both
  // columns, then for example 3 × 2.50 on the left and 7.50 on the right.
  const onRoll = (product: ProductSold) => [
    html`<tr class="product"><td colspan="2">${name(product)}</td></tr>`,
    row(`${qty(product.quantity)} × ${price(product)}`, money(product.total), 'times'),
  ];
  const onSheet = (product: ProductSold) => {
    const figures = [qty(product.quantity), price(product), money(product.total)];
    return html`<tr><td>${name(product)}</td>${figures.map((figure) => html`<td class="amount">${figure}</td>`)}</tr>`;
  };
  // These titles must keep the order of the figures in onSheet, since cells and headings are
  // matched by position alone.
  const titles = [T('printing.shift.qty'), T('printing.shift.price'), T('printing.shift.total')];
  const header = html`<thead><tr><th>${T('printing.shift.product')}</th>${titles.map((title) => html`<th class="amount">${title}</th>`)}</tr></thead>`;
  const units = T('printing.shift.units_sold', {
    count: qty(sum(productsSold, (product) => product.quantity)),
  });
  return [
    line('heading', T('printing.shift.products_sold')),
    table('products', roll ? productsSold.map(onRoll) : [header, productsSold.map(onSheet)]),
    table('figures', row(units, money(sum(productsSold, (product) => product.total)), 'strong')),
  ];
}

function categories({ categoriesSold, money, qty, T }: Report): HtmlContent {
  // A category goes when both figures are zero, as when two items were sold and both came back.
  // One with no quantity but some money left stays.
  const rows = categoriesSold
    .filter(({ total, quantity }) => total !== 0 || quantity !== 0)
    .map(({ name, quantity, total }) =>
      row(label(name || T('printing.shift.no_category'), qty(quantity)), money(total)),
    );
  // One remaining category is no breakdown, so nothing prints. The count is taken after the
  // filter: three categories of which two cancelled out also give no section.
  return rows.length > 1 && headed(T('printing.shift.categories'), rows);
}

function tenderRows(tenders: readonly TenderTotal[], { money }: Report): HtmlContent {
  return tenders.map(({ name, count, amount }) => row(label(name, String(count)), money(amount)));
}

function deposits(report: Report): HtmlContent {
  const {
    deposits: { count, total, byMethod },
    money,
    T,
  } = report;
  // Needs its own check, because the total row below is always present and headed would never find
  // its rows empty.
  if (count === 0) return null;
  const all = row(T('printing.shift.deposits_total', { count }), money(total), 'strong');
  return [
    headed(T('printing.shift.deposits_taken'), [tenderRows(byMethod, report), all]),
    line('note', T('printing.shift.deposits_note')),
  ];
}

/**
 * Outgoing money is negated so the column reads as a sum: 100 float, 250 sales, 20 in, −30 out and
 * −10 refunds lead to 330. The expected figure itself comes from the context, not from adding
 * these rows. A null count prints a dash, while a counted zero prints as an amount.
 */
function drawer({ shift, cashSales, cashIn, cashOut, refunds, expectedCash, money, T }: Report): HtmlContent {
  return table('figures', [
    row(T('printing.shift.opening_float'), money(shift.opening_float)),
    row(T('printing.shift.cash_sales'), money(cashSales)),
    row(T('printing.shift.cash_in'), money(cashIn)),
    row(T('printing.shift.cash_out'), money(-cashOut)),
    row(T('printing.shift.cash_refunds'), money(-refunds)),
    row(T('printing.shift.expected'), money(expectedCash), 'strong'),
    row(T('printing.shift.counted'), shift.actual_cash === null ? '—' : money(shift.actual_cash), 'strong'),
  ]);
}

function foreignCash({ foreignCash, currency, money, ltr, T }: Report): HtmlContent {
  // The foreign amount is formatted with the shop currency's settings apart from the symbol, as
  // the code already stands in front. Its worth is formatted like the other amounts.
  const rows = foreignCash.map(({ currency: code, amount, worth }) =>
    row(ltr(`${code} ${fmt(amount, { ...currency, symbol: '' })}`), money(worth)),
  );
  return headed(T('pos.shift_breakdown.foreign_cash'), rows);
}

function accountPayments({ accountPayments, clock, money, T }: Report): HtmlContent {
  const rows = accountPayments.map(({ created_at, customer, method, amount }) =>
    row(label(clock(created_at), customer, method), money(amount)),
  );
  return headed(T('printing.shift.account_payments'), rows);
}

function expenses({ expenseList, money, T }: Report): HtmlContent {
  const rows = expenseList.map(({ reference_no, category, description, amount }) =>
    row(label(reference_no, category, description), money(-amount)),
  );
  return headed(T('printing.shift.expenses'), rows);
}

function review({ givenAway, refundList, voidList, money, t, T }: Report): HtmlContent {
  // Shared by refunds and voids. The amount is printed negative, and an empty reason is spelled
  // out rather than skipped.
  const reversal = (
    title: string,
    { name, reason, amount }: { name: string; reason: string | null; amount: number },
    paidBack: string | null = null,
  ) =>
    row(label(title, sayAgain(t, name), reason || T('printing.shift.no_reason'), paidBack), money(-amount));
  // Given-away entries count when they have an amount or a comp, so a comp with amount zero is
  // still listed.
  const rows = [
    givenAway
      .filter(({ amount, comps }) => amount > 0 || comps > 0)
      .map(({ name, lines, comps, unexplained, amount }) => {
        const comped = comps > 0 && T('printing.shift.comped', { count: comps });
        const noReason = unexplained > 0 && T('printing.shift.unexplained', { count: unexplained });
        return row(
          label(sayAgain(t, name), T('printing.shift.lines', { count: lines }), comped, noReason),
          money(amount),
        );
      }),
    refundList.map((refund) => {
      // The payout is named beside the method because the amount at the end of the row is a
      // separate figure.
      const paidBack = refund.method && `${refund.method} ${money(refund.payout)}`;
      return reversal(T('printing.shift.refund', { number: refund.return_no }), refund, paidBack);
    }),
    voidList.map((sale) => reversal(T('printing.shift.void', { number: sale.receipt_no }), sale)),
  ];
  // Unlike the other lists, this one says so when it is empty, so the reader can tell that there
  // was nothing to list.
  return (
    headed(T('printing.shift.needs_a_look'), rows, 'muted caption') ||
    line('muted', T('printing.shift.nothing_to_review'))
  );
}

function belowShelf({ belowShelf, money, qty, T }: Report): HtmlContent {
  // The parameter hides the imported line helper inside this callback. An entry with a group
  // prints the group's name and quantity; one without shows the price beside the shelf price.
  const rows = belowShelf.map((line) => {
    const { group_name: group, name, unit_price, shelf_price, given_by, amount } = line;
    const quantity = qty(line.quantity);
    const sold =
      group === null
        ? T('pos.shift_breakdown.below_shelf_line', {
            name,
            quantity,
            price: money(unit_price),
            shelf_price: money(shelf_price),
          })
        : T('pos.shift_breakdown.group_prices', { group, quantity });
    return row(label(sold, given_by), money(-amount));
  });
  return headed(T('pos.shift_breakdown.below_shelf'), rows);
}

function giftCards({ giftCards, money, ltr, T }: Report): HtmlContent {
  // Two amounts per card: the card's own in the label and the money received on the right, say 50
  // and 45.
  const rows = giftCards.map(({ code, amount, received, by_bank }) =>
    row(dotted(ltr(code), money(amount), by_bank > 0 && T('sales.gift_cards.paid.bank')), money(received)),
  );
  return headed(T('pos.shift_breakdown.gift_cards'), rows);
}

function movements({ movements, clock, money, t, T }: Report): HtmlContent {
  const rows = movements.map(({ created_at, kind, reason, amount }) => {
    // The last argument is the kind in plain words, cash_out becoming cash out.
    const kindName = t.tk(`printing.shift.kind.${kind}`, {}, kind.replaceAll('_', ' '));
    const why = reason ? sayAgain(t, reason) : T('printing.shift.no_reason');
    // Just cash_out is negated, so 25 taken out prints as −25; other kinds keep the sign they come
    // with.
    return row(label(clock(created_at), kindName, why), money(kind === 'cash_out' ? -amount : amount));
  });
  return headed(T('printing.shift.movements'), rows, 'muted caption');
}

/** None before the drawer is counted. */
function verdict({ shift, expectedCash, money, T }: Report): string | null {
  if (shift.actual_cash === null) return null;
  // Counted minus expected: 198 against 200 gives −2, printed as short by 2. The word carries the
  // direction, so the amount loses its sign.
  const difference = shift.actual_cash - expectedCash;
  if (difference === 0) return T('printing.shift.balanced');
  return T(difference > 0 ? 'printing.shift.over' : 'printing.shift.short', {
    amount: money(Math.abs(difference)),
  });
}
