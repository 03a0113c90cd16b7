import type { CustomFieldValues } from '../../../shared/customFields/definition.ts';
import type { RequisitionStatus } from '../../../shared/expenses/statuses.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { Tables } from '../../db/tables.ts';
import type { ApprovalRequest } from '../approvals/records.ts';

/** What the expense and requisition channels answer. Amounts are in minor units. */
export interface ExpenseAnswers {
  'expenses.list': ExpensePage;
  'expenses.save': ExpensePage;
  'expenses.delete': ExpensePage;
  'expenses.categories': ExpenseCategory[];
  'expenses.saveCategory': ExpenseCategory[];
  'expenses.manageCategories': ExpenseCategoryUse[];
  'expenses.deleteCategory': ExpenseCategoryUse[];

  'requisitions.list': RequisitionPage;
  'requisitions.get': RequisitionRow;
  'requisitions.save': { id: number };
  'requisitions.submit': RequisitionRow & { approval: ApprovalRequest | null };
  'requisitions.decide': RequisitionRow & { approval: ApprovalRequest | null };
  'requisitions.cancel': RequisitionRow;
  'requisitions.toExpense': ExpenseDraft;
}

export type ExpenseCategory = Tables['expense_categories'];

/** The counts include deleted records, since those still keep the category from being deleted. */
export type ExpenseCategoryUse = ExpenseCategory & {
  in_use: boolean;
  expenses: number;
  requests: number;
  budgets: number;
  /** A split expense counts with its lines in this category, as in the ledger. */
  spent: number;
};

export type PricedLine = Pick<
  Tables['expense_items'],
  'category_id' | 'description' | 'quantity' | 'unit_amount' | 'amount'
>;

export type SpendingLine = PricedLine & { id: number; sort_order: number; category_name: string };

export type Expense = Tables['expenses'];

export type ExpenseRow = Expense & {
  category_name: string | null;
  user_name: string | null;
  method_name: string | null;
  items: SpendingLine[];
};

/** `sum` covers every expense that matches, on all pages. */
export type ExpensePage = PageResult<ExpenseRow> & { sum: number };

export type Requisition = Omit<Tables['expense_requisitions'], 'status'> & { status: RequisitionStatus };

export type RequisitionRow = Requisition & {
  requester_name: string | null;
  decider_name: string | null;
  category_name: string | null;
  items: SpendingLine[];
};

/** `awaiting` counts the submitted requisitions of the whole business, whatever the filters. */
export type RequisitionPage = PageResult<RequisitionRow> & { awaiting: number };

/** What the expense editor starts from when an approved requisition is spent. */
export type ExpenseDraft = {
  requisition: RequisitionRow;
  items: Omit<PricedLine, 'amount'>[];
  custom_fields: CustomFieldValues;
};
