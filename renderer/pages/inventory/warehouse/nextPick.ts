import type { PickLine } from '../../../../main/services/inventory/bins/records.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';

export const lacking = (line: Pick<PickLine, 'quantity' | 'picked_quantity'>) =>
  tidyQuantity(line.quantity - line.picked_quantity);

type Line = Pick<PickLine, 'quantity' | 'picked_quantity' | 'bin_id' | 'bins'>;

/**
 * The bin to take from next, and how much: what the bin holds when that is less than the line lacks. Without a choice
 * (`undefined`), it goes on with the fullest bin once the line's own is empty.
 */
export function nextPick(line: Line, chosen: number | null | undefined) {
  const held = (id: number | null) => line.bins.find(({ bin_id }) => bin_id === id)?.quantity ?? 0;
  const usual = held(line.bin_id) > 0 ? line.bin_id : (line.bins[0]?.bin_id ?? line.bin_id);
  const bin_id = chosen === undefined ? usual : chosen;
  return { bin_id, quantity: Math.min(lacking(line), held(bin_id) || Number.POSITIVE_INFINITY) };
}
