import { durations } from './durations.ts';
import { modifiers } from './modifiers.ts';

export const business = {
  ...durations,
  ...modifiers,
} as const;
