/*
 * Describes the input of the sync calls: the queue is paged, resolving a conflict takes an id and
 * a text, and the rest share the empty schema.
 */
import { z } from 'zod';

import { empty, id, page } from './parts.ts';

export const syncSchemas = {
  'sync.connectionRestored': () => empty,
  'sync.status': () => empty,
  'sync.runNow': () => empty,
  'sync.devices': () => empty,
  'sync.requestAll': () => empty,
  'sync.queue': () => page,
  'sync.retryFailed': () => empty,
  // Anything but "keep_local" lets the server's copy stand.
  'sync.resolveConflict': () => z.object({ id, resolution: z.string().max(40) }),
};
