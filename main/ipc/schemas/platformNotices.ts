/*
 * Describes the input for fetching pending notices and for recording one action on a notice.
 */
import { z } from 'zod';

import { id } from './parts.ts';

export const platformNoticeSchemas = {
  'notices.pending': () => z.object({ signed_in_at: z.number().min(0).nullish() }),
  'notices.record': () => z.object({ id, action: z.enum(['seen', 'dismissed', 'acknowledged']) }),
};
