/*
 * Describes the input of the calls for customers, their loyalty points, and customer groups with
 * their prices. The form for one customer is checked field by field, while a bulk import is
 * checked loosely so that one poor row doesn't stop the others. The list and its CSV export share
 * one query.
 */
import { z } from 'zod';

import {
  customFieldValues,
  empty,
  id,
  longText,
  money,
  optDate,
  optionalId,
  page,
  shortText,
} from './parts.ts';

const text = (longest: number) => z.string().max(longest).nullish();
const trimmed = (longest: number) => z.string().trim().max(longest).nullish();
/**
 * The pipe hands the trimmed text to the second check, so spaces at the ends can't spoil a valid
 * address. A field of nothing but spaces becomes an empty text, which the literal lets through.
 */
const email = z
  .string()
  .trim()
  .pipe(z.email('Enter a valid email address').max(160).or(z.literal('')));

/**
 * Only the name has no optional or null form of its own here. Gender may also be an empty text,
 * and payment terms run from 0 to 365 days.
 */
const customerInput = () =>
  z.object({
    id: optionalId,
    name: shortText,
    phone: trimmed(40),
    email: email.nullish(),
    address: text(500),
    birthday: optDate,
    notes: longText,
    credit_limit: money.min(0).optional(),
    /** Taken over from a notebook or an earlier program. */
    owed_before: money.min(0).optional(),
    is_active: z.boolean().optional(),
    customer_group_id: optionalId,
    whatsapp: trimmed(40),
    gender: z.enum(['male', 'female', 'other', '']).nullish(),
    anniversary: optDate,
    style_preferences: text(500),
    body_notes: text(1000),
    photo_path: text(500),
    source: text(120),
    referrer_id: optionalId,
    tier: text(40),
    payment_terms_days: z.int().min(0).max(365).nullish(),
    reminders_opt_out: z.boolean().optional(),
    custom_fields: customFieldValues.optional(),
    authorized_by: optionalId,
  });

/**
 * Used by customers.list and customers.exportCsv, so both accept the same filters. A call without
 * input yields an empty object.
 */
const listQuery = () =>
  page
    .extend({
      withBalance: z.boolean().optional(),
      loyalty: z.boolean().optional(),
      groupId: optionalId,
      ageing: z.boolean().optional(),
      duplicates: z.boolean().optional(),
    })
    .default({});

/**
 * In customerGroups.setPrices each entry must carry a price, even if it is null; leaving the key
 * out fails. Points may be negative, to take some away, but must be whole.
 */
export const customerSchemas = {
  'customers.search': () =>
    z.object({ q: z.string().max(200).optional(), limit: z.int().min(1).max(500).optional() }),
  'customers.get': () => z.object({ id }),
  'customers.save': customerInput,
  'customers.list': listQuery,
  'customers.history': () => page.pick({ page: true, pageSize: true }).extend({ id }),
  'customers.delete': () => z.object({ id }),
  // A missing name or a value that is too long fails only its own row.
  'customers.import': () => {
    // Far looser than customerInput on purpose of the row rule above: an address of 700 characters
    // passes here, though customers.save stops at 500, and an email isn't checked for its form. A
    // cell over 5000 characters or more than 50,000 rows still fails the whole call.
    const cell = text(5000);
    return z.object({
      rows: z.array(z.object({ name: cell, phone: cell, email: cell, address: cell })).max(50_000),
    });
  },
  'customers.exportCsv': listQuery,
  'customers.exportData': () => z.object({ id }),
  'customers.openMatters': () => z.object({ id }),
  'customers.forget': () => z.object({ id, reason: z.string().max(500) }),
  'customers.loyalty': () => z.object({ id }),
  'customers.adjustPoints': () =>
    z.object({ customer_id: id, points: z.int().min(-1e9).max(1e9), note: trimmed(500) }),

  'customerGroups.list': () => empty.optional(),
  'customerGroups.save': () =>
    z.object({
      id: optionalId,
      name: z.string().max(200),
      description: text(500),
      color: text(40),
      sort_order: z.int().min(0).max(1e6).optional(),
    }),
  'customerGroups.delete': () => z.object({ id }),
  'customerGroups.prices': () => z.object({ product_id: id }),
  'customerGroups.setPrices': () =>
    z.object({
      product_id: id,
      prices: z.array(z.object({ group_id: id, price: money.nullable() })).max(500),
    }),
  'customerGroups.priceList': () => z.object({ group_id: id }),
};
