/*
 * Bounds a search to 200 characters and 1 to 50 results, both optional.
 */
import { z } from 'zod';

export const searchSchemas = {
  'search.global': () =>
    z.object({ q: z.string().max(200).optional(), limit: z.int().min(1).max(50).optional() }),
};
