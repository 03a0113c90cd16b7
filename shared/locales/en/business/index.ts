/*
 * Merges the business texts of the separate topics into one flat object, so that a text is found
 * by its full key whichever topic it belongs to.
 */
import { durations } from './durations.ts';
import { fashionHouse } from './fashionHouse.ts';
import { modifiers } from './modifiers.ts';
import { modules } from './modules.ts';
import { permissions } from './permissions.ts';
import { profiles } from './profiles.ts';
import { quickActions } from './quickActions.ts';
import { sizes } from './sizes.ts';
import { statuses } from './statuses.ts';
import { stockHistory } from './stockHistory.ts';

/**
 * Where two topics hold the same key, the later spread silently wins. The topic part of the key,
 * such as "business.duration.", is what keeps them apart.
 */
export const business = {
  ...durations,
  ...fashionHouse,
  ...modifiers,
  ...modules,
  ...permissions,
  ...profiles,
  ...quickActions,
  ...sizes,
  ...statuses,
  ...stockHistory,
} as const;
