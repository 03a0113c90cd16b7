/** Staff, customers, suppliers and the ledger. */

import { isMonth } from '../../../../shared/days.ts';
import { PURCHASE_STATUSES } from '../../../../shared/purchasing/statuses.ts';
import { pick } from '../../../pick.ts';
import { choice, idOf, period, text } from './input.ts';
import { findCustomer, findSupplier } from './lookups.ts';
import { reportTool } from './reportTools.ts';
import { compact, during, moneyOf, named } from './shaping.ts';
import { type AiTool, DATE_RANGE, field, inputSchema, needs, ToolRefused } from './tool.ts';

/**
 * Built by `reportTool` from a report's key and a few words, like the payroll, receivables,
 * ledger, trial balance and tax tools further down. Those that need more than a period add
 * `fields` and `params`.
 */
const staffAndShifts = reportTool({
  name: 'staff_and_shifts',
  description:
    'Cash shifts in a period: who ran each, what was taken, and whether the drawer was over or short.',
  report: 'shift_summary',
  subject: 'shifts',
  defaultDays: 14,
});

const shiftDetail: AiTool = {
  name: 'shift_detail',
  description:
    'One cash shift in full: takings by payment method, cash in and out, refunds, voids and the count at close.',
  schema: inputSchema({ shift_id: field.number('The shift’s number. The last closed shift if not given.') }),
  available: needs('cash.shift'),
  async run(ctx, input) {
    // Without a number, or with one that cannot be read, the first closed shift in the list is
    // taken. If there is none, the tool refuses before asking for a report.
    const id =
      idOf(input.shift_id) ?? (await ctx.call('cash.shifts', { pageSize: 5, status: 'closed' })).rows[0]?.id;
    if (!id) throw new ToolRefused('not_found', 'There are no closed shifts yet.');
    // The shift's own record is set apart from the figures, since `detail` picks from both and
    // puts them side by side.
    const { shift, ...report } = await ctx.call('cash.shiftReport', { id });
    // The lists of what was given away, refunded and voided carry a `name`, which `named` is told
    // belongs to staff.
    const byStaff = (rows: { name: string }[]) => rows.map((row) => named('staff', row));
    // Fields are named one by one, so something added to the shift report stays out of the answer
    // until it is listed here. The gift cards sold keep only their amounts and how they were paid.
    const detail = {
      ...pick(report, [
        'cashSales',
        'cashIn',
        'cashOut',
        'refunds',
        'expectedCash',
        'duration_minutes',
        'byMethod',
        'sales',
        'voided',
        'practised',
        'discarded',
        'belowShelf',
        'productsSold',
        'categoriesSold',
        'accountPayments',
        'expenseList',
        'deposits',
      ]),
      ...pick(shift, [
        'cashier_name',
        'status',
        'opened_at',
        'closed_at',
        'opening_float',
        'actual_cash',
        'difference',
        'note',
      ]),
      cashMovements: report.movements.map((row) => pick(row, ['kind', 'amount', 'reason', 'created_at'])),
      foreignCash: report.foreignCash.map(({ currency, worth }) => ({ currency, worth })),
      giftCardsSold: report.giftCards.map(({ amount, received, by_bank }) => ({
        amount,
        paid_in_cash: received,
        paid_by_bank: by_bank,
      })),
      givenAway: byStaff(report.givenAway),
      refundList: byStaff(report.refundList),
      voidList: byStaff(report.voidList),
    };
    return { label: `Looked at shift ${id}`, data: { shift: id, ...compact(ctx, detail, 40) } };
  },
};

const payrollSummary = reportTool({
  name: 'payroll_summary',
  description: 'Payroll runs in a period: gross pay, deductions and net pay.',
  report: 'payroll_summary',
  subject: 'payroll',
  defaultDays: 90,
});

const customerDetail: AiTool = {
  name: 'customer_detail',
  description: 'One customer: what they have bought, their points, what they owe and which sales are unpaid.',
  schema: inputSchema({ customer: field.text('The customer’s name, stand-in or number.') }, 'customer'),
  available: needs('customer.view'),
  async run(ctx, input) {
    const customer = await findCustomer(ctx, input.customer);
    // Whatever makes this call fail, the customer's own record is still worth showing. The answer
    // then has `account` as null.
    const account = await ctx.call('receivables.customer', { id: customer.id }).catch(() => null);
    // Just these fields go into the answer. Anything else on the customer's record is left behind.
    const record = pick(customer, [
      'name',
      'code',
      'group_name',
      'tier',
      'loyalty_points',
      'credit_limit',
      'account_balance',
      'notes',
      'is_active',
      'created_at',
      'stats',
    ]);
    return {
      label: 'Looked at a customer’s account',
      data: { ...compact(ctx, named('customer', record), 10), account: account && compact(ctx, account, 15) },
    };
  },
};

const receivablesAging = reportTool({
  name: 'receivables_aging',
  description: 'Which customers owe money, how much, and how old the debt is.',
  report: 'receivables',
  subject: 'what customers owe',
  defaultDays: 0,
});

const giftCardLookup: AiTool = {
  name: 'gift_card_lookup',
  description: 'A gift card or voucher by its code: balance, status and expiry.',
  schema: inputSchema({ code: field.text('The card’s code, or its last characters.') }, 'code'),
  available: needs('customer.view'),
  async run(ctx, input) {
    const code = text(input.code, 80);
    // An empty search would not point to any particular card, so it is refused before the list is
    // asked.
    if (!code) throw new ToolRefused('missing_input', 'Say which card: its code.');
    const { rows } = await ctx.call('giftcards.list', { search: code, pageSize: 10 });
    const cards = rows.map((card) => ({
      // Whoever has the whole code can spend the card.
      code_ends_with: card.code.slice(-4),
      ...pick(card, [
        'kind',
        'status',
        'initial_balance',
        'balance',
        'expires_at',
        'last_used_at',
        'customer_name',
      ]),
    }));
    return { label: `Looked up gift card “${code}”`, data: { cards: compact(ctx, cards, 10) } };
  },
};

const quotesOpen: AiTool = {
  name: 'quotes_open',
  description: 'Quotes that are sent or still drafts: customer, value and until when each is valid.',
  schema: inputSchema(DATE_RANGE),
  available: needs('invoice.view'),
  async run(ctx, input) {
    const days = period(ctx, input, 90);
    // Sent quotes and drafts are two separate requests, so many drafts cannot crowd out the sent
    // ones. `shown` sets how much of each list `compact` is given to keep.
    const list = async (status: 'sent' | 'draft', shown: number) => {
      const { rows } = await ctx.call('invoices.list', { status, ...days, pageSize: 40 });
      const quotes = rows.map((row) =>
        pick(row, [
          'invoice_no',
          'customer_name',
          'issue_date',
          'valid_until',
          'total',
          'prepared_by',
          'note',
        ]),
      );
      return compact(ctx, quotes, shown);
    };
    // Neither list depends on the other, so both are fetched at once. If one fails, the whole tool
    // fails.
    const [sent, drafts] = await Promise.all([list('sent', 25), list('draft', 15)]);
    return { label: `Looked at open quotes ${during(days)}`, data: { period: days, sent, drafts } };
  },
};

const purchaseOrders: AiTool = {
  name: 'purchase_orders',
  description:
    'Purchase orders in a period: supplier, status, value, what is paid and still owed, and when the goods are expected.',
  schema: inputSchema({ status: field.choice(PURCHASE_STATUSES), ...DATE_RANGE }),
  available: needs('purchase.view', 'purchasing'),
  async run(ctx, input) {
    // Ninety days include the last one: without dates the period starts 89 days before today.
    const days = period(ctx, input, 90);
    // `total` is reported as the number found, because the rows stop at 40 and counting them could
    // give too few. A status that is not in `PURCHASE_STATUSES` is passed as undefined.
    const { rows, total } = await ctx.call('purchasing.list', {
      ...days,
      status: choice(input.status, PURCHASE_STATUSES),
      pageSize: 40,
    });
    const orders = rows.map((row) =>
      pick(row, [
        'po_number',
        'supplier_name',
        'status',
        'order_date',
        'expected_date',
        'total',
        'paid',
        'owed',
        'item_count',
      ]),
    );
    return {
      label: `Looked at purchase orders ${during(days)}`,
      data: { period: days, found: total, orders: compact(ctx, orders, 40) },
    };
  },
};

const supplierDetail: AiTool = {
  name: 'supplier_detail',
  description:
    'One supplier: what is owed to them, their latest orders and payments, and what is bought from them.',
  schema: inputSchema({ supplier: field.text('The supplier’s name, stand-in or number.') }, 'supplier'),
  available: needs('supplier.view', 'suppliers'),
  async run(ctx, input) {
    const supplier = await findSupplier(ctx, input.supplier);
    // `returned` is written as money here, before `compact` sees it, while the rest of the summary
    // is passed on unchanged. Orders and payments are cut to the fields listed; the items go in
    // whole.
    const detail = {
      ...named('supplier', pick(supplier, ['name', 'code', 'credit_days', 'balance'])),
      summary: { ...supplier.summary, returned: moneyOf(ctx)(supplier.summary.returned) },
      orders: supplier.orders.map((row) => pick(row, ['po_number', 'status', 'order_date', 'total'])),
      payments: supplier.payments.map((row) => pick(row, ['created_at', 'amount', 'discount', 'state'])),
      items: supplier.items,
    };
    return { label: 'Looked at a supplier’s account', data: compact(ctx, detail, 15) };
  },
};

const ledgerAccount = reportTool({
  name: 'ledger_account',
  description: 'The entries on one account of the ledger in a period.',
  report: 'general_ledger',
  subject: 'a ledger account',
  fields: { account: field.text('The account’s code or name.') },
  // The report takes an account's code, while people mostly say its name. This turns one into the
  // other and refuses if it cannot.
  async params(ctx, input) {
    const given = text(input.account, 80);
    if (!given) throw new ToolRefused('missing_input', 'Say which account: its code or name.');
    const accounts = await ctx.call('accounting.accounts', { balances: false });
    const words = given.toLowerCase();
    // The order matters: "Bank" has to find the account of that name before "Bank charges", which
    // merely contains it. The code must match exactly. In the last step the first account that
    // contains the words is taken, without asking which one.
    const account =
      accounts.find(({ code }) => code === given) ??
      accounts.find(({ name }) => name.toLowerCase() === words) ??
      accounts.find(({ name }) => name.toLowerCase().includes(words));
    if (!account) throw new ToolRefused('not_found', `No account matches "${given}".`);
    return { accountCode: account.code };
  },
});

const trialBalance = reportTool({
  name: 'trial_balance',
  description: 'The trial balance as at today: debits and credits of every account.',
  report: 'trial_balance',
  subject: 'the trial balance',
  defaultDays: 0,
  // Those of the expenses come last, and what a business spends is what it asks about.
  rows: 100,
});

const taxReturn = reportTool({
  name: 'tax_return',
  description:
    'Tax charged on sales in a period, by rate. For tax paid on purchases, run the report purchase_tax.',
  report: 'tax_summary',
  subject: 'tax',
});

const budgetVsActual: AiTool = {
  name: 'budget_vs_actual',
  description: 'The budget of each expense category for a month, against what was spent.',
  schema: inputSchema({ month: field.text('YYYY-MM. This month if not given.') }),
  available: needs('expense.view', 'expenses'),
  async run(ctx, input) {
    // Anything that is not a month, including nothing at all, gives the current one: the first
    // seven characters of 2024-05-10 are 2024-05.
    const month = isMonth(text(input.month)) ? text(input.month) : ctx.today.slice(0, 7);
    const categories = compact(ctx, await ctx.call('finance.budgets', { month }), 40);
    return { label: `Looked at the budget for ${month}`, data: { month, categories } };
  },
};

/**
 * The order counts, since `AI_TOOLS` spreads this list in as it stands. A tool defined above is
 * offered only once it is listed here.
 */
export const OFFICE_TOOLS: readonly AiTool[] = [
  staffAndShifts,
  shiftDetail,
  payrollSummary,
  customerDetail,
  receivablesAging,
  giftCardLookup,
  quotesOpen,
  purchaseOrders,
  supplierDetail,
  ledgerAccount,
  trialBalance,
  taxReturn,
  budgetVsActual,
];
