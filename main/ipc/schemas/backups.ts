/*
 * Describes the input of the backup calls, from listing and creating to validating and restoring.
 */
import { z } from 'zod';

import { empty } from './parts.ts';

/**
 * Checks length alone; whether the file exists is not tested here. backup.create may leave its
 * directory out or send null.
 */
const path = z.string().min(1).max(4000);

export const backupSchemas = {
  'backup.list': () => empty,
  'backup.create': () =>
    z.object({
      directory: path.nullish(),
      // It becomes part of a file name.
      kind: z.enum(['manual', 'scheduled', 'pre_migration', 'pre_reset']).optional(),
    }),
  'backup.validate': () => z.object({ path }),
  'backup.restore': () => z.object({ path }),
  'backup.chooseFile': () => empty,
  'backup.stopRestore': () => empty,
};
