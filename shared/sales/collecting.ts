import type { PermissionCode } from '../permissions/catalog.ts';

type OwingSale = { source: string | null; due_date: string | null };

/**
 * What somebody who doesn't manage customers' credit needs, to take the rest of a sale's money: of an online order that
 * came in unpaid, and of bespoke work that left on account. Both have a due date, and no other sale can be collected so.
 */
export function rightToCollect(
  { source, due_date }: OwingSale,
  items: readonly { source_kind: string | null }[],
): PermissionCode | null {
  if (!due_date) return null;
  if (source === 'woocommerce') return 'pos.use';
  // Several orders of one wedding may have left in one sale.
  return items.every(({ source_kind }) => source_kind === 'atelier_order') ? 'atelier.payment' : null;
}
