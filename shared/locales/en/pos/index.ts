import { posOrderTypes } from './orderTypes.ts';
import { posPad } from './pad.ts';

export const pos = {
  ...posOrderTypes,
  ...posPad,
} as const;
