/*
 * Describes the input of the channels for the app itself, its files, kept carts and the customer
 * display. Each entry is a function that builds a Zod schema, and `runHandler` parses a request
 * with its channel's schema before guards and the handler see it. Fields that a schema doesn't
 * name are dropped, not refused.
 */
import { z } from 'zod';

import { MODULE_KEYS } from '../../../shared/business/modules.ts';
import { empty, id, money } from './parts.ts';

/**
 * At 48 * MIB the limit below is 50,331,648 characters, which decode to at most 36 MiB.
 */
const MIB = 1024 * 1024;

/** Base64 is a third larger than its bytes. The services enforce the real size limits, with a clear message. */
const fileData = z.string().max(48 * MIB);
/**
 * Handed over uncalled to two channels, so each builds its own object.
 */
const file = () => z.object({ path: z.string().min(1).max(4000) });
const media = () =>
  z.object({ name: z.string().min(1).max(300), kind: z.enum(['image', 'video']), data: fileData });

/**
 * A cart is kept as plain text, and null is accepted but leaving it out is not. For the display
 * only `state` is required.
 */
export const appSchemas = {
  'app.bootstrap': () => empty,
  'business.unfinishedWork': () => z.object({ modules: z.array(z.enum(MODULE_KEYS)).max(100) }),
  'app.version': () => empty,
  'app.openExternal': () => z.object({ url: z.string().max(4000) }),
  'app.selectDirectory': () => empty,
  'app.selectImage': () => z.object({ name: z.string().max(200).optional() }),
  'app.storeImage': () =>
    z.object({ data: fileData, file_name: z.string().max(300), name: z.string().max(200).optional() }),
  'app.revealFile': file,
  'app.openFile': file,
  'app.exportLogs': () => empty,

  'settings.storeSignInMedia': () => media().extend({ width: z.number().positive().optional() }),
  'carts.keep': () => z.object({ key: z.string().max(500), cart: z.string().max(2_000_000).nullable() }),
  'carts.left': () => empty,
  'carts.partPayments': () => z.object({ user_id: id }),
  'display.push': () =>
    z.object({
      state: z.enum(['idle', 'cart', 'paid']),
      customer: z.string().nullish(),
      lines: z
        .array(z.object({ name: z.string(), quantity: z.number(), discount: money.optional(), total: money }))
        .optional(),
      discount: money.optional(),
      tax: money.optional(),
      total: money.optional(),
      paid_earlier: money.optional(),
      paid: money.optional(),
      change: money.optional(),
      practice: z.boolean().optional(),
    }),
  'display.current': () => empty,
  'display.storeMedia': media,
  'display.open': () => empty,
};
