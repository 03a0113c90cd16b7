import { tidyQuantity } from '../quantity.ts';

type Correction = { quantity: number; set_to?: boolean | null; reason: string };

export const isWriteOff = ({ reason }: Pick<Correction, 'reason'>) =>
  reason === 'damage' || reason === 'expiry';

/** Whether somebody says what is on the shelf. Of what broke or expired, the difference is known and not what is left. */
export const isCounted = (correction: Pick<Correction, 'set_to' | 'reason'>) =>
  correction.set_to === true && !isWriteOff(correction);

/** How a correction by hand changes what is held. What was written off is gone, whichever sign it was typed with. */
export function changeBy({ quantity, set_to, reason }: Correction, held: number): number {
  if (set_to) return tidyQuantity(quantity - held);
  return tidyQuantity(isWriteOff({ reason }) ? -Math.abs(quantity) : quantity);
}
