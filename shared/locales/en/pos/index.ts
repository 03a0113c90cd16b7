import { posOrderTypes } from './orderTypes.ts';

export const pos = {
  ...posOrderTypes,
} as const;
