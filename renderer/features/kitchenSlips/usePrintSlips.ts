import type { KitchenDocument } from '../../../main/services/restaurant/records.ts';
import { useToast } from '../../kit/index.ts';
import { printSlip } from './printSlip.ts';
import { previewSlips } from './SlipPreviews.tsx';

/** Prints kitchen slips without asking. One that no printer took opens in a preview, to be printed again or elsewhere. */
export function usePrintSlips() {
  const { push } = useToast();
  return async (slips: readonly KitchenDocument[]) => {
    // Side by side, so that a printer without paper holds up no other station. Each printer keeps to their order.
    await Promise.all(
      slips.map(async (slip) => {
        const problem = await printSlip(slip);
        if (problem) push(problem.trouble);
        if (problem?.lost) previewSlips([slip]);
      }),
    );
  };
}
