/*
 * Describes the input of the calls for bank transfers, reconciliation, budgets, fixed assets and
 * cheques. The small builders at the top give account codes, days, months and reasons the same
 * limits wherever they occur, and each entry of the map builds its schema when called. The schemas
 * check shape and size, and leave several rules of the business, such as what counts as a month,
 * to the services.
 */
import { z } from 'zod';

import { CHEQUE_STATUSES } from '../../../shared/expenses/statuses.ts';
import {
  calendarDay,
  customFieldValues,
  drawerCash,
  empty,
  id,
  longText,
  optDate,
  optionalId,
  page,
  unroundedMoney,
} from './parts.ts';

/**
 * Trims before it measures, so spaces at the ends don't count towards the limit. Null, a missing
 * value and an empty text all pass.
 */
const text = (longest: number) => z.string().trim().max(longest).nullish();
const accountCode = () => text(40);
/**
 * An empty text passes beside a real day, null and a missing value, so a date field that was
 * cleared doesn't fail the whole call. Code behind these calls must expect all four.
 */
const storedDay = () => calendarDay.or(z.literal('')).nullish();
/** The services say in their own words that it is not a month. */
const month = () => z.string().max(20);
/**
 * The text itself has to be there, but it may be empty after trimming: a reason of two spaces
 * arrives as an empty text.
 */
const reason = () => z.string().trim().max(1000);

/**
 * In finance.reconcile, line_ids stays required even where all_but is used, so such a caller still
 * sends a list, which may be empty. The cheque list adds 'open' to the shared statuses as a filter
 * and knows two directions, whereas cheques.record takes any direction of up to 20 characters and
 * leaves an unknown one to the service.
 */
export const bankingSchemas = {
  'finance.bank': () =>
    z.object({
      amount: unroundedMoney.nullish(),
      from: accountCode(),
      to: accountCode(),
      reference: text(200),
      date: storedDay(),
      ...drawerCash(),
    }),
  'finance.unreconciled': () =>
    z
      .object({
        account_code: accountCode(),
        up_to: optDate,
        part: page.pick({ page: true, pageSize: true }).optional(),
      })
      .default({}),
  'finance.reconcile': () =>
    z.object({
      account_code: accountCode(),
      line_ids: z.array(id).max(50_000),
      /** In place of them: every open line up to the statement date, as far as the page knew them, but for these. */
      all_but: z.object({ newest_line: id, unticked: z.array(id).max(50_000) }).optional(),
      statement_date: calendarDay,
      statement_balance: unroundedMoney,
    }),
  'finance.budgets': () => z.object({ month: month() }),
  'finance.setBudget': () => z.object({ category_id: id, month: month(), amount: unroundedMoney }),

  'finance.assets': () => empty.optional(),
  'finance.addAsset': () =>
    z.object({
      name: z.string().max(200),
      cost: unroundedMoney,
      salvage: unroundedMoney.nullish(),
      purchase_date: calendarDay,
      life_months: z.number().max(12_000),
      note: longText,
      paid_from: accountCode(),
      supplier_id: optionalId,
      ...drawerCash(),
      custom_fields: customFieldValues.optional(),
    }),
  'finance.depreciate': () => z.object({ month: month() }),
  'finance.disposeAsset': () =>
    z.object({
      id,
      proceeds: unroundedMoney.nullish(),
      date: storedDay(),
      paid_to: accountCode(),
      ...drawerCash(),
    }),

  'cheques.bankAccounts': () => z.object({ include_inactive: z.boolean().optional() }).default({}),
  'cheques.saveBankAccount': () =>
    z.object({
      id: optionalId,
      name: z.string().trim().max(200),
      bank_name: text(200),
      account_number: text(80),
      ledger_code: accountCode(),
      is_active: z.boolean().optional(),
    }),
  'cheques.ledgerAccounts': () => empty.optional(),
  'cheques.list': () =>
    z
      .object({
        direction: z.enum(['received', 'issued']).nullish(),
        status: z.enum(['open', ...CHEQUE_STATUSES]).nullish(),
        customer_id: optionalId,
        supplier_id: optionalId,
        search: text(200),
      })
      .default({}),
  'cheques.get': () => z.object({ id }),
  'cheques.record': () =>
    z.object({
      direction: z.string().max(20),
      cheque_no: z.string().trim().max(80),
      amount: unroundedMoney,
      purpose: z.enum(['account', 'other']).nullish(),
      cheque_date: storedDay(),
      due_date: storedDay(),
      customer_id: optionalId,
      supplier_id: optionalId,
      party_name: text(200),
      counter_account: accountCode(),
      bank_account_id: optionalId,
      drawer_bank: text(200),
      memo: longText,
    }),
  'cheques.deposit': () => z.object({ id, bank_account_id: id }),
  'cheques.clear': () => z.object({ id, cleared_on: storedDay() }),
  'cheques.bounce': () => z.object({ id, reason: reason(), bounced_on: storedDay() }),
  'cheques.void': () => z.object({ id, reason: reason(), voided_on: storedDay(), authorized_by: optionalId }),
  'cheques.summary': () => empty.optional(),
};
