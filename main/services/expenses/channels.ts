/*
 * Binds the request names of expenses, expense categories and requisitions to their service
 * functions, together with the permission and module they require. A change to an expense or a
 * category goes through after, which pairs it with a list, so that a deletion answers with the
 * rows that remain. Registration also hands the requisition area to approvals and adds ownership
 * checks on single records, because a permission alone does not tell whose record an id points to.
 */
import type { ServiceContext } from '../../context.ts';
import { after, serve } from '../../ipc/registry.ts';
import { registerArea } from '../approvals/areas.ts';
import { trail } from '../approvals/requests.ts';
import { ownRecordsOnly } from '../users/visibility.ts';
import {
  deleteExpenseCategory,
  listExpenseCategories,
  manageExpenseCategories,
  saveExpenseCategory,
} from './categories.ts';
import { listExpenses } from './expenseList.ts';
import { deleteExpense, saveExpense } from './expenses.ts';
import type { RequisitionRow } from './records.ts';
import {
  cancelRequisition,
  decideRequisition,
  requisitionArea,
  submitRequisition,
} from './requisitionStatus.ts';
import { getRequisition, listRequisitions, requisitionAsExpense } from './requisitions.ts';
import { saveRequisition } from './saveRequisition.ts';

const module = 'expenses';
const view = { permission: 'expense.view', module } as const;
const create = { permission: 'expense.create', module } as const;

export function registerExpenseHandlers(): void {
  registerExpenses();
  registerRequisitions();
  registerArea('requisition', requisitionArea);
}

function registerExpenses(): void {
  serve('expenses.list', view, listExpenses);
  // Once works with the request key: a save that is sent twice under one key records one expense,
  // even if the second input differs.
  serve('expenses.save', { ...create, once: true }, after(saveExpense, listExpenses));
  serve(
    'expenses.delete',
    { permission: 'expense.delete', module },
    after((ctx, { id }) => deleteExpense(ctx, id), listExpenses),
  );

  serve('expenses.categories', view, listExpenseCategories);
  serve('expenses.manageCategories', view, manageExpenseCategories);
  serve('expenses.saveCategory', create, after(saveExpenseCategory, listExpenseCategories));
  serve(
    'expenses.deleteCategory',
    create,
    after((ctx, { id }) => deleteExpenseCategory(ctx, id), manageExpenseCategories),
  );

  // The query returns the owner as o for the id in the request. A new expense has no id yet, so
  // somebody who sees only their own can still add one.
  const expense = { entity: 'expense', owners: 'SELECT user_id AS o FROM expenses WHERE id = ?' } as const;
  ownRecordsOnly('expenses.save', expense);
  ownRecordsOnly('expenses.delete', expense);
}

function registerRequisitions(): void {
  const request = { permission: 'expense.request', module } as const;
  // The requisition is submitted or decided before this runs, so the trail that is read here
  // already contains that step.
  const withApproval = (ctx: ServiceContext, requisition: RequisitionRow) => ({
    ...requisition,
    approval: trail(ctx, 'requisition', requisition.id),
  });

  serve('requisitions.list', view, listRequisitions);
  serve('requisitions.get', view, (ctx, { id }) => getRequisition(ctx, id));
  serve('requisitions.save', request, (ctx, input) => ({ id: saveRequisition(ctx, input) }));
  serve('requisitions.submit', request, (ctx, { id }) => withApproval(ctx, submitRequisition(ctx, id)));
  serve('requisitions.decide', { permission: 'expense.approve', module }, (ctx, decision) =>
    withApproval(ctx, decideRequisition(ctx, decision)),
  );
  serve('requisitions.cancel', request, (ctx, { id, reason }) => cancelRequisition(ctx, id, reason));
  serve('requisitions.toExpense', create, (ctx, { id }) => requisitionAsExpense(ctx, id));

  // Whoever approves or pays does so for everybody's requisitions. Changes are the raiser's alone in any case.
  ownRecordsOnly('requisitions.get', {
    entity: 'requisition',
    owners: 'SELECT requested_by AS o FROM expense_requisitions WHERE id = ?',
    actsOnAny: ['expense.approve', 'expense.create'],
  });
}
