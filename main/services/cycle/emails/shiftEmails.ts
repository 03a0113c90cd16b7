/*
 * Builds the content of two emails about a cash shift: one for its opening, and one for a drawer
 * whose count differed at closing. Both begin with readShift, which reads the row with the names
 * of its people and prepares the facts that the two emails share. An id without a shift gives
 * undefined instead of an email. Words, money and times come from the formatting that the caller
 * passes in.
 */
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { type EmailContent, type Formatting, knownFacts, outletOf } from './formatting.ts';

export function shiftOpenedEmail(
  ctx: ServiceContext,
  format: Formatting,
  id: number,
  title: string,
): EmailContent | undefined {
  const { t, money, when } = format;
  const shift = readShift(ctx, format, id);
  if (!shift) return undefined;
  const amount = money(shift.opening_float);
  return {
    headline: title,
    intro: [t('notifications.email.shift.opened_intro', { name: shift.name, amount })],
    summary: { label: t('notifications.email.shift.float'), value: amount, caption: when(shift.opened_at) },
    blocks: [{ facts: shift.facts }],
  };
}

export function drawerDifferenceEmail(
  ctx: ServiceContext,
  format: Formatting,
  id: number,
): EmailContent | undefined {
  const { t, money, when } = format;
  const shift = readShift(ctx, format, id);
  if (!shift) return undefined;
  const difference = shift.difference ?? 0;
  const amount = money(Math.abs(difference));
  // The intro and the headline take the plain amount, and the summary the signed one. A difference
  // of -250 is worded as short with the amount for 250, and its summary shows that amount with a
  // minus sign.
  const signed = difference === 0 ? amount : money(Math.abs(difference), difference > 0 ? '+' : '−');
  const expected = money(shift.expected_cash ?? 0);
  const counted = money(shift.actual_cash ?? 0);
  // A closer with the same name as the cashier gives false here in place of a name.
  const closing = knownFacts(
    [t('notifications.email.shift.closed'), shift.closed_at && when(shift.closed_at)],
    [t('notifications.email.shift.closed_by'), shift.closer !== shift.cashier && shift.closer],
  );
  return {
    headline: t(`notifications.email.shift.${difference < 0 ? 'short' : 'over'}_headline`, { amount }),
    intro: [t('notifications.email.shift.closed_intro', { name: shift.name, amount })],
    summary: {
      label: t('notifications.email.shift.difference'),
      value: signed,
      caption: t('notifications.email.shift.caption', { expected, counted }),
    },
    blocks: [
      { facts: [...shift.facts, ...closing] },
      {
        title: t('notifications.email.shift.cash'),
        facts: [
          [t('notifications.email.shift.expected'), expected],
          [t('notifications.email.shift.counted'), counted],
          [t('notifications.email.shift.difference'), signed],
        ],
      },
      ...knownFacts([t('notifications.email.note'), shift.note]).map((fact) => ({ facts: [fact] })),
    ],
  };
}

function readShift(ctx: ServiceContext, { t, money, when }: Formatting, id: number) {
  // The left joins keep a shift whose cashier is missing from the users, or that nobody has closed
  // yet. Inner joins would lose the row, and with it the email.
  const shift = ctx.db
    .prepare<Tables['cash_shifts'] & { cashier: string | null; closer: string | null }>(
      `SELECT s.*, u.full_name AS cashier, c.full_name AS closer FROM cash_shifts s
       LEFT JOIN users u ON u.id = s.user_id LEFT JOIN users c ON c.id = s.closed_by WHERE s.id = ?`,
    )
    .get(id);
  if (!shift) return undefined;
  const name = shift.cashier ?? t('notifications.email.someone');
  const facts = knownFacts(
    [t('notifications.email.cashier'), name],
    [t('notifications.email.outlet'), outletOf(ctx, shift.branch_id, null)],
    [t('notifications.email.shift.opened'), when(shift.opened_at)],
    [t('notifications.email.shift.float'), money(shift.opening_float)],
  );
  return { ...shift, name, facts };
}
