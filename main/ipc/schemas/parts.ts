import { z } from 'zod';
import { scannedBarcode } from '../../../shared/catalogue/barcodes.ts';
import { LARGEST_RULE_VALUE } from '../../../shared/catalogue/priceRules.ts';
import { FIELD_KEY_PATTERN } from '../../../shared/customFields/definition.ts';
import { LARGEST_AMOUNT } from '../../../shared/money.ts';
import {
  isRecipientAddress,
  isRecipientNumber,
  MAX_RECIPIENTS,
} from '../../../shared/notifications/recipients.ts';
import { PRINT_JOB_TYPES } from '../../../shared/printing/jobTypes.ts';
import { LARGEST_QUANTITY } from '../../../shared/quantity.ts';
import type { CartLine } from '../../../shared/sales/cart.ts';
import { TRADE_WORK_KINDS, TRADE_WORK_PARTS } from '../../../shared/tradeWork/tradeWork.ts';

/**
 * Schema fragments that many channels share. `z.object` drops unknown keys; `z.strictObject` refuses them. Every
 * message here is also the English text of a key under "errors.validation.".
 */

// Zod's own messages are never shown: the reply names the field in the user's language instead.
z.config({ localeError: () => 'Invalid input' });

export const id = z.int().positive();
/**
 * Whether the goods had come or gone before their shelf was counted. A screen lets the program `ask` where a count has found
 * about as many too much or missing, or somebody has added them by hand: the request is then refused as "before_count", and
 * sent again with the answers so far, each by what was `asked`. One answer alone is for all that is asked.
 */
export const beforeCount = z
  .union([z.boolean(), z.literal('ask'), z.record(z.string(), z.boolean())])
  .optional();

/**
 * Whether goods that somebody adds to the stock by hand are new, and what was paid for them is an expense. Otherwise they were there
 * before the business used the program.
 */
export const isBought = z.boolean().nullish();

export const optionalId = id.nullish();
/**
 * The open shift whose drawer the cash comes out of or goes into, or none, such as for the safe. Without it, it is the person's own. With
 * 'ask', the request is refused as "which_drawer" where only they know whose it is.
 */
export const drawer = z.union([id, z.enum(['ask', 'none'])]).optional();
/** A linked till that isn't updated yet sends 'ask', where people say it by now: it means the usual place. */
const idOrAsk = optionalId.or(z.literal('ask').transform(() => null));
/** The shift whose drawer was counted without this cash, and so was short or over by it. */
export const explainsShortage = idOrAsk;
/** The cash movement by which somebody had recorded it by hand, so no drawer moves it again. */
export const movedByHand = idOrAsk;
/** Where people say that cash came out of or went into: one of these at most, from the answer of "cash.places". */
export const drawerCash = () => ({
  drawer,
  explains_shortage: explainsShortage,
  moved_by_hand: movedByHand,
});
/** A blank reason passes here: the services refuse it in words of their own. */
export const voidRequest = z.object({
  id,
  reason: z.string().max(500),
  authorized_by: optionalId,
  ...drawerCash(),
});
/** The id of a record that the cloud service keeps. */
export const cloudId = z.union([id, z.string().min(1).max(200)]);
/** Whole minor units of the business currency. */
export const money = z.int().min(-LARGEST_AMOUNT).max(LARGEST_AMOUNT);
/** Minor units, for a service that rounds them itself. */
export const unroundedMoney = z.number().min(-LARGEST_AMOUNT).max(LARGEST_AMOUNT);
export const quantity = z.number().positive().max(LARGEST_QUANTITY);
/** A service that needs more than 0 refuses the rest in words of its own. */
export const signedQuantity = z.number().min(-LARGEST_QUANTITY).max(LARGEST_QUANTITY);
export const pct = z.number().min(0).max(100);
/** A fraction: 0.075 is 7.5 %. */
export const rate = z.number().min(0).lt(1);

/** A 31st passes in any month: it reads as the first days of the next, and serves as the end of a range. */
export const isoDate = z
  .string()
  .regex(/^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/, 'Use a date in YYYY-MM-DD format');
/** A day that the calendar has, for a date that is stored. */
export const calendarDay = z.iso.date('Use a date in YYYY-MM-DD format');
export const optionalDate = isoDate.nullish();
export const optDate = z.union([isoDate, z.literal('')]).nullish();
export const isoDateTime = z.string().min(10).max(40);
export const hhmm = z.string().regex(/^([01]\d|2[0-3]):[0-5]\d$/, 'Use a time like 09:00');

/** A typed barcode, kept as scanners read it. */
export const barcode = z.string().trim().overwrite(scannedBarcode).max(80);

/** Products come from online stores too, with codes of this length and whole pages of text. */
export const LONGEST_SKU = 100;
export const LONGEST_DESCRIPTION = 100_000;

export const shortText = z.string().trim().min(1).max(200);
export const longText = z.string().trim().max(5000).nullish();
export const label = z.string().trim().min(1).max(120);
export const name = z.string().trim().min(1).max(200);

export const empty = z.object({});

export const languageCode = z
  .string()
  .trim()
  .regex(/^[a-z]{2,3}(-[A-Za-z0-9]{2,8})*$/, 'Use a language code such as fr or yo')
  .max(20);

export const customLanguage = z.strictObject({
  code: languageCode,
  name: z.string().trim().min(1).max(60),
  native: z.string().trim().max(60).optional(),
  dir: z.enum(['ltr', 'rtl']).optional(),
});

/** A record's custom field values. Each is validated against its definition when the record is saved. */
export const customFieldValues = z
  .record(z.string().regex(FIELD_KEY_PATTERN, 'That is not a custom field'), z.unknown())
  .refine((answers) => Object.keys(answers).length <= 200, 'Too many custom fields');

export const page = z.object({
  page: z.int().min(1).optional(),
  pageSize: z.int().min(1).max(500).optional(),
  search: z.string().max(200).optional(),
  sort: z.string().max(40).optional(),
  dir: z.enum(['asc', 'desc']).optional(),
});

export const priceRuleFields = z.object({
  basis: z.enum(['markup', 'margin']),
  kind: z.enum(['percent', 'flat']),
  value: z.number().min(0).max(LARGEST_RULE_VALUE),
});

export const printJobType = z.enum(PRINT_JOB_TYPES);

const lineModifier = z.object({
  name: z.string().max(100),
  price: money,
  group_id: optionalId,
  option_id: optionalId,
  group_name: z.string().max(200).nullish(),
});

export const tradeSource = z.object({
  kind: z.enum(TRADE_WORK_KINDS),
  id,
  part: z.enum(TRADE_WORK_PARTS),
});

/**
 * A linked till takes the same request soon after a lost answer for another try. The dishes that its screen shows as unsent
 * tell the next round from the last one.
 */
export const roundToSend = () => z.object({ order_id: id, unsent: z.array(id).max(10_000).optional() });

/** An item for a table's order. It carries no price: that comes from the catalogue. */
export const waiterItem = z.object({
  variant_id: optionalId,
  product_id: id,
  quantity,
  /** Counts only for a dish that has no price of its own. */
  typed_price: money.min(0).optional(),
  modifiers: z.array(lineModifier).max(50).optional(),
  note: z.string().max(300).nullish(),
  course: z.int().min(1).max(9).optional(),
  seat: z.int().min(1).max(99).nullish(),
});

/** A line of a till's cart. Checkout trusts little of it and reads the rest from the catalogue. */
export const cartLine = z.object({
  key: z.string(),
  product_id: id,
  variant_id: optionalId,
  batch_id: optionalId,
  name: z.string().max(200),
  sku: z.string().max(LONGEST_SKU).nullish(),
  quantity,
  unit_price: money.min(0),
  cost_price: money.min(0).optional(),
  discount_amount: money.min(0).optional(),
  discount_percent: pct.optional(),
  tax_rate: pct.optional(),
  tax_inclusive: z.boolean().optional(),
  note: z.string().max(500).nullish(),
  track_stock: z.boolean().optional(),
  minimum_price: money.nullish(),
  modifiers: z.array(lineModifier).max(50).optional(),
  discount_reason: z.string().max(200).nullish(),
  is_comp: z.boolean().optional(),
  available: z.number().nullish(),
  promotion_id: optionalId,
  serials: z.array(z.string().trim().min(1).max(80)).max(500).optional(),
  category_id: optionalId,
  base_price: money.min(0).nullish(),
  own_price: z.boolean().optional(),
  laid_by: z.boolean().optional(),
  unit_abbreviation: z.string().max(20).nullish(),
  unit_allow_decimal: z.int().nullish(),
  scanned_code: z.string().max(20).nullish(),
  source: tradeSource.nullish(),
  staff_user_id: optionalId,
}) satisfies z.ZodType<CartLine>;

/** Who gets staff alerts or a scheduled report. */
export const recipientAddresses = z
  .array(z.string().refine(isRecipientAddress, 'Enter a valid email address'))
  .max(MAX_RECIPIENTS);
export const recipientNumbers = z
  .array(z.string().trim().refine(isRecipientNumber, 'Use digits, optionally with a leading +'))
  .max(MAX_RECIPIENTS);
