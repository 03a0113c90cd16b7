import { posOrderTypes } from './orderTypes.ts';
import { posPad } from './pad.ts';
import { posPayment } from './payment.ts';
import { posShiftBreakdown } from './shiftBreakdown.ts';
import { posTill } from './till.ts';

export const pos = {
  ...posShiftBreakdown,
  ...posOrderTypes,
  ...posPad,
  ...posPayment,
  ...posTill,
} as const;
