import { QUANTITY_EPSILON } from '../quantity.ts';
import { lineAmount, type OrderLine, type PlannedBill, unitWithChoices } from './tableOrder.ts';

type Line = OrderLine & { id: number; seat?: number | null };

const FRACTIONS = ['½', '⅓', '¼', '⅕', '⅙', '⅐', '⅛', '⅑', '⅒'];

function shareLabel(guests: number): string {
  return `${FRACTIONS[guests - 2] ?? `1/${guests}`} share`;
}

/**
 * One new bill for every guest but the first. A share is the line's amount divided by the guests and rounded down,
 * not that part of its quantity: only so do the bills add up. The odd cents stay with the first guest.
 */
export function splitEvenly(lines: readonly Line[], guestCount: number): PlannedBill[] {
  const guests = Math.floor(guestCount);
  if (guests < 2) return [];
  const items = lines.flatMap((line) => {
    const unit = unitWithChoices(line);
    const quantity = unit === 0 ? line.quantity / guests : Math.floor(lineAmount(line) / guests) / unit;
    return quantity > QUANTITY_EPSILON ? { item_id: line.id, quantity, share_label: shareLabel(guests) } : [];
  });
  if (items.length === 0) return [];
  return Array.from({ length: guests - 1 }, (_, bill) => ({ label: `Guest ${bill + 2}`, items }));
}

/** One new bill for each seat. What has no seat stays on the order; where everything has one, the lowest seat stays. */
export function splitBySeat(lines: readonly Line[]): (PlannedBill & { seat: number })[] {
  const seats = [...new Set(lines.flatMap((line) => line.seat ?? []))].sort((a, b) => a - b);
  const leaving = lines.some((line) => !line.seat) ? seats : seats.slice(1);
  return leaving.map((seat) => ({
    seat,
    label: `Seat ${seat}`,
    items: lines.filter((line) => line.seat === seat).map(({ id, quantity }) => ({ item_id: id, quantity })),
  }));
}
