/*
 * Binds the finance and cheque channels to the functions that do the work, each with the
 * permission it asks for. Handlers that take the whole input are passed as they are; the others
 * get a small wrapper that picks out their arguments.
 */
import { serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { ownRecordsOnly } from '../users/visibility.ts';
import { addAsset, depreciate, disposeAsset, listAssets } from './assets.ts';
import { ledgerAccounts, listBankAccounts, saveBankAccount } from './bankAccounts.ts';
import { bankCash, postEntered, reconcile } from './banking.ts';
import { budgetVsActual, setBudget } from './budgets.ts';
import { chequeSummary, getCheque, listCheques } from './chequeList.ts';
import { bounceCheque, clearCheque, depositCheque, voidCheque } from './chequeStatus.ts';
import { recordCheque } from './recordCheque.ts';

export function registerBankingHandlers(): void {
  registerFinance();
  registerCheques();
}

function registerFinance(): void {
  const view = { permission: 'accounting.view', module: 'accounting' } as const;
  const post = { permission: 'accounting.post', module: 'accounting' } as const;

  // The spread copies the shared options, so `once` holds for this channel and not for the others
  // that use `post`. A second call of bankCash would post a second entry.
  serve('finance.bank', { ...post, once: true }, bankCash);
  serve('accounting.postManual', { ...post, once: true }, postEntered);
  // Called by name through longRead, with the arguments in the order that unreconciled takes them
  // after ctx.
  serve('finance.unreconciled', view, (ctx, { account_code, up_to, part }) =>
    longRead(ctx, 'finance.unreconciled', account_code, up_to, part),
  );
  serve('finance.reconcile', post, reconcile);

  // Budgets name no module, so they depend on the expense permissions and not on accounting.
  serve('finance.budgets', { permission: 'expense.view' }, (ctx, { month }) => budgetVsActual(ctx, month));
  // setBudget returns nothing, so the month is computed afresh for the answer.
  serve('finance.setBudget', { permission: 'expense.approve' }, (ctx, budget) => {
    setBudget(ctx, budget);
    return budgetVsActual(ctx, budget.month);
  });

  serve('finance.assets', view, listAssets);
  serve('finance.addAsset', { ...post, once: true }, addAsset);
  serve('finance.depreciate', post, (ctx, { month }) => depreciate(ctx, month));
  serve('finance.disposeAsset', post, disposeAsset);
}

function registerCheques(): void {
  const module = 'cheques';
  const view = { permission: 'cheque.view', module } as const;
  const record = { permission: 'cheque.record', module } as const;
  const bank = { permission: 'cheque.reconcile', module } as const;

  serve('cheques.bankAccounts', view, (ctx, query) => listBankAccounts(ctx, query.include_inactive));
  // Asks for an accounting permission, as cheques are posted to the ledger code that a bank
  // account carries.
  serve('cheques.saveBankAccount', { permission: 'accounting.post', module }, saveBankAccount);
  serve('cheques.ledgerAccounts', record, ledgerAccounts);

  serve('cheques.list', view, listCheques);
  serve('cheques.get', view, (ctx, { id }) => getCheque(ctx, id));
  serve('cheques.summary', view, chequeSummary);
  serve('cheques.record', { ...record, once: true }, recordCheque);
  serve('cheques.deposit', bank, depositCheque);
  serve('cheques.clear', bank, clearCheque);
  serve('cheques.bounce', bank, bounceCheque);
  serve('cheques.void', record, voidCheque);

  // Whoever banks cheques does so with everybody's.
  const cheque = {
    entity: 'cheque',
    owners: 'SELECT recorded_by AS o FROM cheques WHERE id = ?',
    actsOnAny: ['cheque.reconcile'],
  } as const;
  // These two take a cheque's id, which fills the "?" in `owners`. The list and the summary limit
  // themselves to an owner in their own SQL.
  ownRecordsOnly('cheques.get', cheque);
  ownRecordsOnly('cheques.void', cheque);
}
