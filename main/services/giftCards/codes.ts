import { randomInt } from 'node:crypto';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { digitsInAct } from '../../db/sameAct.ts';
import { AppError } from '../../errors.ts';
import type { GiftCard } from './records.ts';

/** Without the look-alikes 0, O, 1, I and L. */
const ALPHABET = 'ABCDEFGHJKMNPQRSTUVWXYZ23456789';
/** Whoever knows a code can spend the card, so it must not be guessable: twelve characters are 59 bits. */
const BODY_LENGTH = 12;
const MOST_DRAWS = 20;

/** Codes are stored and looked up in capitals and without spaces. */
export function normaliseCode(typed: string): string {
  return typed.replace(/\s+/g, '').toUpperCase();
}

/** Finds deleted cards too, since their codes stay taken. */
export function findRaw(ctx: ServiceContext, code: string): GiftCard | undefined {
  return ctx.db.prepare<GiftCard>('SELECT * FROM gift_cards WHERE code = ?').get(normaliseCode(code));
}

export function randomBody(length = BODY_LENGTH): string {
  return Array.from({ length }, () => ALPHABET[randomInt(ALPHABET.length)]).join('');
}

/**
 * A code that no card has. Two computers that both give one store credit hand out one code. It follows from the uuid of
 * the cancelled work, which no customer sees.
 */
export function randomCode(ctx: ServiceContext, prefix: string): string {
  const digits = digitsInAct(ctx.db, 'card code');
  if (digits) {
    const letter = (_: unknown, place: number) =>
      ALPHABET[Number.parseInt(digits.slice(place * 2, place * 2 + 2), 16) % ALPHABET.length];
    const code = `${prefix}-${Array.from({ length: BODY_LENGTH }, letter).join('')}`;
    if (!findRaw(ctx, code)) return code;
  }
  for (let draw = 0; draw < MOST_DRAWS; draw++) {
    const code = `${prefix}-${randomBody()}`;
    if (!findRaw(ctx, code)) return code;
  }
  throw new AppError('code_clash', msg('errors.giftcards.batch_code_clash'));
}
