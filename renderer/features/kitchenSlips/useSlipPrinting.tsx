import { useState } from 'react';
import type { KitchenDocument } from '../../../main/services/restaurant/records.ts';
import { useToast } from '../../kit/index.ts';
import { printSlip } from './printSlip.ts';
import { SlipPreview } from './SlipPreview.tsx';

/** Prints kitchen slips without asking. One that no printer took opens in `preview`, to be printed again or elsewhere. */
export function useSlipPrinting() {
  const { push } = useToast();
  const [unprinted, setUnprinted] = useState<readonly KitchenDocument[]>([]);

  async function printSlips(slips: readonly KitchenDocument[]) {
    for (const slip of slips) {
      const problem = await printSlip(slip);
      if (problem) push(problem.trouble);
      if (problem?.lost) setUnprinted((others) => [...others, slip]);
    }
  }

  const [slip] = unprinted;
  const preview = slip && (
    <SlipPreview
      key={`${slip.ticket_no} ${slip.station}`}
      slip={slip}
      onClose={() => setUnprinted(unprinted.slice(1))}
    />
  );
  return { printSlips, preview };
}
