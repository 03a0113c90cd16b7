/*
 * Records and deletes expenses, asks for money and pays suppliers by cheque, drawing categories,
 * accounts and suppliers from stored rows.
 */
import { today } from '../../today.ts';
import type { DomainActions } from '../computer.ts';

/**
 * The cheque is for 100 and only suppliers with a balance of at least 100 are drawn, so it never
 * exceeds that balance.
 */
export const expenseActions: DomainActions = {
  modules: ['expenses', 'accounting', 'cheques'],
  // A cheque is drawn on a bank account, so one must exist first.
  prepare: ({ shop, unique }) => shop.call('cheques.saveBankAccount', { name: unique('Account') }),
  actions: {
    'record an expense': ({ shop, any, int }) =>
      shop.call('expenses.save', {
        category_id: any('expense_categories').id,
        amount: int(1, 50) * 100,
        expense_date: today(),
      }),
    'delete an expense': ({ shop, any }) => shop.call('expenses.delete', { id: any('expenses').id }),
    'ask for money': ({ shop, any, unique }) =>
      shop.call('requisitions.save', {
        title: unique('Request'),
        submit: true,
        items: [{ category_id: any('expense_categories').id, unit_amount: 900 }],
      }),
    'pay a supplier by cheque': ({ shop, any, unique }) =>
      shop.call('cheques.record', {
        direction: 'issued',
        purpose: 'account',
        cheque_no: unique('C'),
        amount: 100,
        bank_account_id: any('bank_accounts').id,
        supplier_id: any('suppliers', 'balance >= 100').id,
      }),
  },
};
