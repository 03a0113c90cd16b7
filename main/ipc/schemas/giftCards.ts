/*
 * Checks what is sent to look up, issue, top up, void and export gift cards. Single cards and
 * batches start from the same base object and extend it, so a field added to the base reaches
 * both. The limits here mostly keep input to a sensible size; whether an amount, a kind or a
 * reason makes sense is decided after parsing.
 */
import { z } from 'zod';

import { CARD_KINDS } from '../../../shared/giftCards/giftCards.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import { calendarDay, customFieldValues, drawerCash, id, money, optionalId, page } from './parts.ts';

// Amounts of 0 or less, a blank reason and a batch that is too large pass here: the services have their own messages.
const amount = z.number().min(-LARGEST_AMOUNT).max(LARGEST_AMOUNT);
/**
 * The wide limit serves giftcards.check. Issuing adds max(40) on top, and as both checks then run,
 * the tighter one decides.
 */
const code = z.string().max(120);
const note = z.string().max(500).nullish();
/** Given away unless it says otherwise. */
const paid = z.enum(['cash', 'bank', 'online', 'not']).optional();

/**
 * `kind` is free text here, while the filter of giftcards.list takes only CARD_KINDS. An empty
 * expiry passes like null.
 */
const newCard = () =>
  z.object({
    kind: z.string().max(20).optional(),
    amount,
    customer_group_id: optionalId,
    expires_at: calendarDay.or(z.literal('')).nullish(),
    note,
    custom_fields: customFieldValues.optional(),
    authorized_by: optionalId,
  });

/**
 * A batch has its own, shorter list for `paid`: "cash" and "online" are refused. Its mode is
 * mandatory, but audience, customer_ids and count are not checked against it, so a batch for
 * selected customers parses without any ids.
 */
export const giftCardSchemas = {
  'giftcards.check': () => z.object({ code, due: money.optional(), customer_id: optionalId }),
  'giftcards.list': () =>
    page
      .extend({ kind: z.enum(CARD_KINDS).nullish(), status: z.enum(['active', 'spent', 'void']).nullish() })
      .optional(),
  'giftcards.history': () => z.object({ id }),
  'giftcards.cardHtml': () => z.object({ id }),
  'giftcards.issue': () =>
    newCard().extend({
      code: code.max(40).nullish(),
      customer_id: optionalId,
      sale_id: optionalId,
      paid,
    }),
  'giftcards.topUp': () =>
    z.object({
      id,
      amount,
      note,
      paid,
      authorized_by: optionalId,
      /** So much was loaded by mistake. */
      takes_off: z.boolean().optional(),
    }),
  'giftcards.void': () =>
    z.object({
      id,
      reason: z.string().max(2000),
      paid_back: z.enum(['cash', 'bank']).optional(),
      authorized_by: optionalId,
      ...drawerCash(),
    }),
  'giftcards.saveFields': () => z.object({ id, custom_fields: customFieldValues.optional() }),
  'giftcards.issueBatch': () =>
    newCard().extend({
      prefix: z.string().max(40).nullish(),
      mode: z.enum(['customers', 'unassigned']),
      audience: z.enum(['selected', 'group', 'all']).nullish(),
      customer_ids: z.array(z.number()).max(10_000).optional(),
      count: z.number().nullish(),
      notify: z.enum(['email', 'sms']).nullish(),
      paid: z.enum(['bank', 'not']).optional(),
    }),
  'giftcards.batches': () => page.optional(),
  // The number becomes part of a file name.
  'giftcards.batchExport': () => z.object({ batch_no: z.string().regex(/^[\w-]{1,40}$/) }),
};
