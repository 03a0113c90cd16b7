import type { ServiceContext } from '../../context.ts';

export type Contact = { id: number; name: string; phone: string | null; email: string | null };

/**
 * Groups of customers who share a phone number (its digits) or an e-mail address (in any letter case). Somebody who
 * shares one with each of two others is in two groups.
 */
export function duplicateCustomers(ctx: ServiceContext): Contact[][] {
  const groups = new Map<string, Contact[]>();
  const contacts = ctx.db
    .prepare<Contact>(
      `SELECT id, name, phone, email FROM customers
       WHERE deleted_at IS NULL AND is_walk_in = 0 AND (phone <> '' OR email <> '') ORDER BY id`,
    )
    .all();
  for (const contact of contacts) {
    for (const key of new Set([contact.phone?.replace(/\D/g, ''), contact.email?.trim().toLowerCase()])) {
      if (!key) continue;
      if (!groups.has(key)) groups.set(key, []);
      groups.get(key)!.push(contact);
    }
  }
  const reported = new Set<Contact>();
  return [...groups.values()].filter((members) => {
    if (members.length < 2 || members.every((member) => reported.has(member))) return false;
    for (const member of members) reported.add(member);
    return true;
  });
}
