import { OWN_DIGITS } from '../../../shared/customers/contact.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';

const PART = 5_000;

/**
 * Groups of customers, by their ids, who share a phone number (in any spelling) or an e-mail address (in any letter case).
 * Somebody who shares one with each of two others is in two groups.
 */
export function duplicateCustomers({ db }: ServiceContext): number[][] {
  // Nearly every customer is alone, and a large shop has a hundred thousand: no list is made for those.
  const sharers = new Map<string, number | number[]>();
  const partAfter = db.prepare<{ id: number; phone: string | null; email: string | null }>(
    `SELECT id, phone, email FROM customers
     WHERE id > ? AND deleted_at IS NULL AND is_walk_in = 0 AND (phone <> '' OR email <> '') ORDER BY id LIMIT ${PART}`,
  );
  for (let part = partAfter.all(0); part.length > 0; part = partAfter.all(part.at(-1)!.id)) {
    for (const { id, phone, email } of part) {
      for (const key of new Set([
        phone?.replace(/\D/g, '').slice(-OWN_DIGITS),
        email?.trim().toLowerCase(),
      ])) {
        if (!key) continue;
        const others = sharers.get(key);
        if (Array.isArray(others)) others.push(id);
        else sharers.set(key, others ? [others, id] : id);
      }
    }
  }
  const reported = new Set<number>();
  return [...sharers.values()].filter((members) => {
    if (!Array.isArray(members) || members.every((id) => reported.has(id))) return false;
    for (const id of members) reported.add(id);
    return true;
  }) as number[][];
}

/** SQL for these digits, however the telephone is written. */
const digits = (column: string) =>
  `NULLIF(substr(replace(replace(replace(replace(${column}, ' ', ''), '-', ''), '(', ''), ')', ''), -${OWN_DIGITS}), '')`;

/** SQL for whether customers `one` and `other` are surely one person: the same name with the same telephone or e-mail address. */
export const IS_SAME_PERSON = `other.name = one.name COLLATE NOCASE AND other.id <> one.id AND (
  NULLIF(other.email, '') = one.email COLLATE NOCASE OR ${digits('other.phone')} = ${digits('one.phone')}
  OR ${digits('other.whatsapp')} = ${digits('one.whatsapp')})`;

/** The customer of this name and telephone, where no e-mail address of theirs is known. */
export const personWithoutEmail = (
  { db }: ServiceContext,
  { name, phone }: { name: string; phone: string | null },
): Tables['customers'] | undefined =>
  db
    .prepare<Tables['customers']>(
      `WITH one AS (SELECT 0 AS id, ? AS name, ? AS phone, NULL AS email, NULL AS whatsapp)
       SELECT other.* FROM one CROSS JOIN customers other ON ${IS_SAME_PERSON}
       WHERE other.id > 0 AND other.deleted_at IS NULL AND other.is_walk_in = 0 AND IFNULL(other.email, '') = ''
       ORDER BY other.id`,
    )
    .get(name, phone);

/** One record of each customer, the oldest: some are stored twice. */
export function oncePerPerson<Found extends { id: number }>(
  { db }: ServiceContext,
  found: readonly Found[],
): Found[] {
  const again = db
    .prepare<{ id: number }>(
      `WITH found AS MATERIALIZED (SELECT * FROM customers WHERE id IN (SELECT value FROM json_each(?)))
       SELECT one.id FROM found one JOIN found other ON other.id < one.id AND ${IS_SAME_PERSON}`,
    )
    .all(JSON.stringify(found.map(({ id }) => id)));
  const ids = new Set(again.map(({ id }) => id));
  return found.filter(({ id }) => !ids.has(id));
}
