/*
 * Turns an end-of-day summary into blocks of plain label and value texts, in the translator's
 * language and the report's currency. Small helpers shape the recurring kinds of row, the sections
 * are built from them into a record by name, and the report's own list of sections then picks
 * which are returned and in what order. The sales block stands outside that record and is put in
 * front. Nothing is calculated from the records again, so the figures are those the summary holds.
 */
import type { MessageParams } from '../../../shared/i18n/descriptor.ts';
import type { MessageKey } from '../../../shared/i18n/keys.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { formatMoney } from '../../../shared/money.ts';
import type { EndOfDaySection } from '../../../shared/reports/endOfDay.ts';
import { sellerName } from '../../../shared/reports/seller.ts';
import type { EndOfDaySummary } from './records.ts';

/**
 * Takes the prefix off a message key, so `reports.eod.sales` gives `sales`. Keys without the
 * prefix become `never` and drop out of the union, which lets the compiler reject a word that has
 * no message.
 */
type WordOf<Key> = Key extends `reports.eod.${infer Word}` ? Word : never;
export type Word = WordOf<MessageKey>;

export type BlockRow = readonly [label: string, value: string];
/**
 * `empty` is the text that goes with the block for when `rows` has no entries; it is filled in
 * whether or not it is needed.
 */
export type Block = { key: Word; title: string; rows: BlockRow[]; empty: string };

export function wordsFor(words: Translator) {
  return (word: Word, params?: MessageParams) => words.tk(`reports.eod.${word}`, params);
}

/**
 * Currency and decimals come from the report and only the locale from the translator, so another
 * language changes the notation, not the money.
 */
export function moneyFor({ currency, decimals }: EndOfDaySummary, { locale }: Translator) {
  return (amount: number | null) => formatMoney(amount, { currency, decimals, locale });
}

/** The summary as titled lists of labels and values, which every form of it lays out. The sales come first. */
export function summaryBlocks(report: EndOfDaySummary, words: Translator): Block[] {
  const { summary, deposits, gift_cards, expenses, profit, returns } = report;
  const w = wordsFor(words);
  const money = moneyFor(report, words);
  // One key serves as both the word and the field: `net` gives the label `w('net')` and the amount
  // `figures.net`. A figure whose field has another name must be wrapped in an object first.
  const amounts = <Key extends Word>(figures: Record<Key, number>, ...keys: Key[]) =>
    keys.map((key): BlockRow => [w(key), money(figures[key])]);
  // Serves cashiers and tills as a whole row. The branches take only its second element, the
  // value, because they put the branch's plain name in front and may add expenses behind.
  const takings = ({ name, net, transactions }: EndOfDaySummary['cashiers'][number]): BlockRow => [
    sellerName(words, name),
    `${money(net)} · ${w('sales_count', { count: transactions })}`,
  ];
  const tender = ({ name, amount, count }: EndOfDaySummary['payments'][number]): BlockRow => [
    name,
    `${money(amount)} · ${words.number(count)}`,
  ];
  const block = (key: Word, rows: BlockRow[], empty: Word = 'none'): Block => ({
    key,
    title: w(key),
    rows,
    empty: w(empty),
  });
  // Gives a list, so a block that is not shown disappears when the list is spread or flattened.
  const blockIf = (shown: boolean, key: Word, rows: BlockRow[]) => (shown ? [block(key, rows)] : []);

  // The `Record` type makes the compiler ask for an entry for each section. All are built, even
  // those the report leaves out. Tills need at least two to be shown, and notes are rows with an
  // empty value. For cash outside shifts the sign picks the wording and the amount is printed
  // without it: -500 reads as 500 given back.
  const sections: Record<EndOfDaySection, Block | Block[]> = {
    branches: blockIf(
      report.by_branch.length > 0,
      'branches',
      report.by_branch.map((branch) => [
        branch.name,
        takings(branch)[1] + (branch.expenses ? ` · ${w('expenses')} ${money(branch.expenses)}` : ''),
      ]),
    ),
    tills: blockIf(report.by_till.length > 1, 'tills', report.by_till.map(takings)),
    categories: block(
      'categories',
      report.categories.map(({ name, revenue, share }) => [
        name,
        `${money(revenue)} · ${words.number(share)}%`,
      ]),
    ),
    payments: [
      block('payments', report.payments.map(tender)),
      ...blockIf(deposits.count > 0, 'deposits', [
        ...deposits.by_method.map(tender),
        [w('deposits_total', { count: deposits.count }), money(deposits.total)],
        [w('deposits_note'), ''],
      ]),
      ...blockIf(Boolean(gift_cards.by_cash || gift_cards.by_bank), 'gift_cards', [
        ...amounts(gift_cards, 'by_cash', 'by_bank'),
        [w('gift_cards_note'), ''],
      ]),
    ],
    expenses: block(
      'expenses',
      expenses.count === 0
        ? []
        : [
            [w('expenses_total'), money(expenses.total)],
            ...expenses.by_category.map(({ name, amount }): BlockRow => [name, money(amount)]),
            ...expenses.largest.map(
              ({ description, category, amount }): BlockRow => [
                `${w('largest')}: ${description || category}`,
                money(amount),
              ],
            ),
          ],
      'expenses_none',
    ),
    profit: block('profit', [
      ...amounts(profit, 'net_revenue', 'refunds', 'cost', 'gross_profit', 'expenses'),
      ...(profit.into_stock ? amounts(profit, 'into_stock') : []),
      ...amounts(profit, 'net_profit'),
    ]),
    cashiers: block('cashiers', report.cashiers.map(takings)),
    products: block(
      'products',
      report.products.map(({ name, revenue, quantity }) => [
        name,
        `${money(revenue)} · ×${words.number(quantity)}`,
      ]),
    ),
    returns: block('returns', [
      [w('refunds'), w('returns_line', { count: returns.count, amount: money(returns.total) })],
      [w('voids_line', { count: returns.voids, amount: money(returns.voided_total) }), ''],
    ]),
    shifts: block('shifts', [
      ...report.shifts.map(
        ({ name, closed_at, expected, counted, difference }): BlockRow => [
          name,
          closed_at
            ? w('shift_line', {
                expected: money(expected),
                counted: money(counted),
                difference: money(difference),
              })
            : w('shift_open'),
        ],
      ),
      ...report.cash_outside_shifts.map(
        ({ name, amount }): BlockRow => [
          name,
          w(amount > 0 ? 'cash_outside_shift' : 'cash_back_outside_shift', {
            amount: money(Math.abs(amount)),
          }),
        ],
      ),
    ]),
  };
  // Money collected on account is wrapped under `collected`, the word it is labelled with, and is
  // left out when it is 0.
  const sales = block('sales', [
    ...amounts(summary, 'net'),
    [w('transactions'), words.number(summary.transactions)],
    ...amounts(summary, 'average', 'gross', 'discount', 'tax', 'paid', 'owing'),
    ...(summary.collected_on_account
      ? amounts({ collected: summary.collected_on_account }, 'collected')
      : []),
    [w('customers'), words.number(summary.customers)],
  ]);
  // `flatMap` opens one level, so a section may add one block, several or none. Payments, for
  // instance, can bring deposits and gift cards along.
  return [sales, ...report.sections.flatMap((section) => sections[section])];
}
