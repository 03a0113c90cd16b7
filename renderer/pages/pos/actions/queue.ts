import type { ProductListRow } from '../../../../main/services/catalogue/records.ts';
import { pickProduct } from './cart.ts';
import { closeSheet, type Till, type TillState, until } from './till.ts';

/** Scans come faster than their answers, and may come while a sheet asks about the last one. They wait in order. */

/** Other sheets work on the selected line or on an item, which a new item would change under them, or close. */
export function sheetHoldsItems({ sheet }: TillState): boolean {
  if (sheet?.kind === 'done') return sheet.delivering === true;
  return sheet !== null && sheet.kind !== 'pay';
}

const takesItems = (state: TillState) => state.ready && !state.busy && !sheetHoldsItems(state);

/** As long as it takes to read the change. */
const SUMMARY_MS = 2000;

/**
 * Waits until an item may go into the cart. The first item of the next sale closes the last one's summary, but not before
 * the cashier has seen it: the item may have been scanned while the payment was still on its way.
 */
export async function untilItemsAreTaken(till: Till): Promise<void> {
  while (!takesItems(till.getState())) {
    await until(till, takesItems);
    const { sheet } = till.getState();
    if (sheet?.kind !== 'done') continue;
    const read = new Promise((resolve) => setTimeout(resolve, SUMMARY_MS));
    await Promise.race([read, until(till, (state) => state.sheet !== sheet)]);
  }
  if (till.getState().sheet?.kind === 'done') closeSheet(till);
}

/** `step` must report its own failures. */
export function enqueue(till: Till, step: () => Promise<unknown>): Promise<void> {
  const { queue } = till;
  queue.length += 1;
  queue.last = queue.last.then(async () => {
    try {
      await untilItemsAreTaken(till);
      await step();
    } finally {
      queue.length -= 1;
    }
  });
  return queue.last;
}

export function tapProduct(till: Till, product: ProductListRow): void {
  if (till.queue.length === 0 && takesItems(till.getState())) pickProduct(till, { product });
  else void enqueue(till, async () => pickProduct(till, { product }));
}

/**
 * Paying or holding right behind a scan must include that scan. False when one of the waiting scans opened a sheet,
 * which the cashier has to answer first.
 */
export async function finishScans(till: Till): Promise<boolean> {
  if (till.queue.length === 0) return true;
  if (sheetHoldsItems(till.getState())) closeSheet(till);
  await Promise.race([till.queue.last, until(till, sheetHoldsItems)]);
  return !sheetHoldsItems(till.getState());
}
