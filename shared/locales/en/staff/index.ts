import { staffHighlights } from './highlights.ts';
import { staffPushCategories } from './pushCategories.ts';

export const staff = {
  ...staffHighlights,
  ...staffPushCategories,
} as const;
