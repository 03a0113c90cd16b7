import { FORGOTTEN_NAME, OWN_DIGITS } from '../../../shared/customers/contact.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { IS_SAME_PERSON } from './duplicates.ts';

type Customer = Pick<Tables['customers'], 'id'>;

/** The customers who have said no since, but on another record of theirs. The index of names is for `id > 0`. */
export const REFUSED_ELSEWHERE = `SELECT one.id FROM customers other CROSS JOIN customers one
  WHERE other.marketing_consent = 0 AND other.marketing_consent_at > IFNULL(one.marketing_consent_at, '')
    AND other.name <> '${FORGOTTEN_NAME}' AND one.deleted_at IS NULL AND one.id > 0 AND ${IS_SAME_PERSON}`;

/** The customers who haven't said no to offers. Those who were never asked are among them. */
export const MAY_GET_OFFERS = `((marketing_consent = 1 OR marketing_consent_at IS NULL) AND id NOT IN (${REFUSED_ELSEWHERE}))`;

/** Tells the first record with an address from others that have it too, so that nobody gets an offer twice. */
export function onceForEachAddress(): (...addresses: (string | null)[]) => boolean {
  const told = new Set<string>();
  return (...addresses) => {
    const known = told.size;
    for (const address of addresses) {
      const text = address?.trim().toLowerCase();
      if (text) told.add(text.includes('@') ? text : text.replace(/\D/g, '').slice(-OWN_DIGITS));
    }
    return told.size > known;
  };
}

/** For a customer who wants no more offers, on whichever record of theirs they were sent. */
export function dropRefusedOffers(ctx: Pick<ServiceContext, 'db'>, customer: Customer): void {
  const others = ctx.db.prepare<Customer>(
    `SELECT other.id FROM customers one CROSS JOIN customers other WHERE one.id = ? AND other.deleted_at IS NULL AND other.id > 0 AND ${IS_SAME_PERSON}`,
  );
  for (const record of [customer, ...others.all(customer.id)]) dropUnsentOffers(ctx, record);
}

/** Messages that wait, also behind one that is on its way, and those that failed and could be sent again. */
export const UNSENT = `status IN ('queued', 'sending', 'failed')`;

export function dropUnsentOffers(ctx: Pick<ServiceContext, 'db'>, { id }: Customer): void {
  ctx.db
    .prepare(
      `DELETE FROM notification_outbox
       WHERE ${UNSENT} AND source IN ('crm_campaign', 'reminder.promotion') AND customer_id = ?`,
    )
    .run(id);
}
