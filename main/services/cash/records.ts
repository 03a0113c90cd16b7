import type { PageResult } from '../../../shared/paging.ts';
import type { Tables } from '../../db/tables.ts';

/** What the cash channels answer. Amounts are in minor units. */
export interface CashAnswers {
  /** `colleagues` is empty where the person's own drawer stands at the same till. */
  'cash.currentShift': { colleagues: ColleaguesShift[] } & (
    | { shift: CashShift; report: ShiftReport }
    | { shift: null; report: null }
  );
  'cash.openShift': CashShift;
  'cash.joinShift': CashShift;
  /** The likeliest first within each kind. */
  'cash.places': CashPlace[];
  'cash.closeShift': ShiftReport;
  'cash.movement': ShiftReport;
  'cash.shifts': PageResult<ShiftRow>;
  /** The movements of a drawer stay on the computer where its shift was opened. */
  'cash.shiftReport': ShiftReport & { opened_here: boolean };
  'cash.shiftReportHtml': { html: string };
}

export type CashShift = Tables['cash_shifts'];
/** The open shift of somebody else at the same till. */
export type ColleaguesShift = { id: number; cashier_name: string };
/**
 * Where cash may come out of or go into: an open drawer, one that was counted lately, one of another computer, or cash that was moved by hand
 * before. `holds` is what somebody's own drawer should have in it, and `recorded` what was recorded there as moved that way. For what is
 * voided, "took" is the drawer that took it, and "never_paid" the same once it was counted.
 */
export type CashPlace = { id: number; cashier_name: string } & (
  | { kind: 'drawer'; is_own: boolean; holds?: number | undefined }
  | { kind: 'took'; is_own: boolean }
  | { kind: 'never_paid'; at: string; difference: number; is_here: boolean }
  | { kind: 'counted'; at: string; difference: number }
  | { kind: 'elsewhere'; at: string | null; difference: number | null; recorded: number; took: boolean }
  | { kind: 'by_hand'; at: string; amount: number; reason: string; is_entered: boolean }
);
export type ShiftRow = CashShift & { cashier_name: string | null };

/** "cash_in" adds to the expected cash, "float" counts through the shift's own column, the others take from it. */
export type CashMovementKind = 'float' | 'cash_in' | 'cash_out' | 'expense' | 'petty_cash' | 'refund';
export type CashMovement = Omit<Tables['cash_movements'], 'kind'> & { kind: CashMovementKind };

/** `count` is the number of sales or receipts that were paid with the method. */
export type TenderTotal = { name: string; kind: string; amount: number; count: number };

export type ShiftDeposits = { count: number; total: number; byMethod: TenderTotal[] };

export type DrawerFigures = {
  /** With voided sales: their cash leaves again as a refund movement. */
  cashSales: number;
  cashIn: number;
  cashOut: number;
  refunds: number;
  expectedCash: number;
};

export type ProductSold = {
  name: string;
  /** Trade work that the line was sold for. */
  source_kind: string | null;
  sku: string | null;
  quantity: number;
  returned: number;
  discounts: number;
  total: number;
  /** The average before discounts. */
  unit_price: number | null;
};

export type ShiftReport = DrawerFigures & {
  shift: ShiftRow;
  duration_minutes: number;
  byMethod: TenderTotal[];
  /** What was handed over in other currencies, part of the expected cash. `worth` is in the business currency. */
  foreignCash: { currency: string; amount: number; worth: number }[];
  sales: { count: number; total: number; discounts: number; tax: number };
  voided: { count: number; total: number };
  /** What was rung up and left no sale: practice, and carts that were thrown away. */
  practised: { count: number; total: number };
  discarded: { count: number; total: number };
  /** `moved_by` names whoever moved cash in a colleague's drawer. */
  movements: (Pick<CashMovement, 'id' | 'created_at' | 'kind' | 'amount' | 'reason'> & {
    moved_by: string | null;
  })[];
  /** Discounts and comps by the person who gave them. `unexplained` counts the lines without a reason. */
  givenAway: { name: string; lines: number; amount: number; comps: number; unexplained: number }[];
  /** By batch or the cashier's own price, and what each customer group paid less. `amount` is the difference. */
  belowShelf: ({
    quantity: number;
    /** Null where it was nobody, such as a customer group's price. */
    given_by: string | null;
    amount: number;
  } & (
    | { group_name: null; name: string; unit_price: number; shelf_price: number }
    | { group_name: string; name: null; unit_price: null; shelf_price: null }
  ))[];
  /**
   * Cards and batches of cards that were issued or loaded, the cash that the drawer got for them, and what was paid by card
   * or transfer: the day's total of a card terminal has that too.
   */
  giftCards: { code: string; amount: number; received: number; by_bank: number }[];
  /** `payout` is what was paid back by `method`, which a card terminal's total of the day has taken off. The rest cleared a debt. */
  refundList: {
    return_no: string;
    amount: number;
    reason: string | null;
    name: string;
    method: string | null;
    payout: number;
  }[];
  voidList: { receipt_no: string; amount: number; reason: string | null; name: string }[];
  productsSold: ProductSold[];
  /** Lines without a category form the group with an empty name. */
  categoriesSold: { name: string; quantity: number; total: number }[];
  accountPayments: { amount: number; customer: string; method: string; created_at: string }[];
  expenseList: { reference_no: string; amount: number; description: string | null; category: string }[];
  deposits: ShiftDeposits;
};
