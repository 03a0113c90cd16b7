import { posOrderTypes } from './orderTypes.ts';
import { posPad } from './pad.ts';
import { posPayment } from './payment.ts';
import { posShiftBreakdown } from './shiftBreakdown.ts';

export const pos = {
  ...posShiftBreakdown,
  ...posOrderTypes,
  ...posPad,
  ...posPayment,
} as const;
