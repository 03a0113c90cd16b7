/*
 * Limits a restore to one of two named sources, 'found' or 'chosen', and refuses any other value.
 */
import { z } from 'zod';

import { empty } from './parts.ts';

export const restoreSchemas = {
  'onboarding.findBackup': () => empty,
  'onboarding.chooseBackup': () => empty,
  // No path: these channels are public.
  'onboarding.restoreBackup': () => z.object({ source: z.enum(['found', 'chosen']) }),
  'onboarding.stopRestore': () => empty,
};
