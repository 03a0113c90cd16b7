import { z } from 'zod';

import { REQUISITION_STATUSES } from '../../../shared/expenses/statuses.ts';
import {
  calendarDay,
  customFieldValues,
  drawerCash,
  empty,
  id,
  longText,
  money,
  optDate,
  optionalId,
  page,
  signedQuantity,
  unroundedMoney,
} from './parts.ts';

const byId = () => z.object({ id });
const storedDay = () => calendarDay.or(z.literal('')).nullish();

/** The services refuse a quantity that is not above 0 and a negative amount in their own words. */
const lines = () =>
  z
    .array(
      z.object({
        category_id: id,
        description: z.string().trim().max(500).nullish(),
        quantity: signedQuantity.nullish(),
        unit_amount: unroundedMoney,
      }),
    )
    .max(500);

export const expenseSchemas = {
  'expenses.list': () => page.extend({ from: optDate, to: optDate, categoryId: optionalId }).default({}),
  'expenses.save': () =>
    z.object({
      id: optionalId,
      category_id: id,
      amount: unroundedMoney,
      expense_date: storedDay(),
      description: longText,
      payment_method_id: optionalId,
      attachment_path: z.string().max(500).nullish(),
      items: lines().nullish(),
      from_drawer: z.boolean().optional(),
      ...drawerCash(),
      requisition_id: optionalId,
      /** Whose spending it is. Without it, that of the branch that asked for it, or else of the one at work. */
      branch_id: optionalId,
      custom_fields: customFieldValues.optional(),
    }),
  'expenses.delete': byId,
  'expenses.categories': () => empty.optional(),
  'expenses.manageCategories': () => empty.optional(),
  'expenses.saveCategory': () =>
    z.object({
      id: optionalId,
      name: z.string().max(200),
      is_active: z.boolean().optional(),
      custom_fields: customFieldValues.optional(),
    }),
  'expenses.deleteCategory': byId,

  'requisitions.list': () =>
    page.extend({ status: z.enum(REQUISITION_STATUSES).nullish(), mine: z.boolean().optional() }).default({}),
  'requisitions.get': byId,
  'requisitions.save': () =>
    z.object({
      id: optionalId,
      title: z.string().max(200),
      reason: longText,
      needed_by: storedDay(),
      submit: z.boolean().optional(),
      items: lines(),
      custom_fields: customFieldValues.optional(),
    }),
  'requisitions.submit': byId,
  'requisitions.decide': () =>
    z.object({
      id,
      approve: z.boolean(),
      note: longText,
      /** What the person was shown. One that comes to something else by now is not approved. */
      amount: money.optional(),
    }),
  'requisitions.cancel': () => z.object({ id, reason: longText }),
  'requisitions.toExpense': byId,
};
