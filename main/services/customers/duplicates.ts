import type { ServiceContext } from '../../context.ts';

const PART = 5_000;

/**
 * Groups of customers, by their ids, who share a phone number (its digits) or an e-mail address (in any letter case).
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
      for (const key of new Set([phone?.replace(/\D/g, ''), email?.trim().toLowerCase()])) {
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
