/*
 * Describes the input for cloud backups, their passphrase and recovery key, and for joining an
 * existing business.
 */
import { z } from 'zod';

import { validPassphrase } from '../../../shared/cloud/backups.ts';
import { cloudId, empty } from './parts.ts';

const typedKey = z.string().max(500).nullish();
/**
 * Each key may be missing or null, so the schema accepts a restore with none of them and leaves
 * that case to the handler.
 */
const typedKeys = { secret: typedKey, recovery_key: typedKey, passphrase: typedKey };

/**
 * A null passphrase passes, but the field must be sent. The business code is judged by its digits
 * alone: '123-456' counts as six and goes on with its dash. The username is trimmed, the password
 * is not, since its spaces belong to it.
 */
export const cloudBackupSchemas = {
  'backup.cloudList': () => empty,
  'backup.cloudUpload': () => empty,
  'backup.cloudRestore': () => z.object({ id: cloudId, ...typedKeys }),
  'backup.setPassphrase': () =>
    z.object({ passphrase: z.string().refine(validPassphrase, 'Use 8 to 10 characters').nullable() }),
  'backup.recoveryKey': () => empty,
  'backup.setRecoveryKey': () => z.object({ key: typedKey }),
  'onboarding.cloudBackups': () => empty,
  'onboarding.restoreCloudBackup': () => z.object({ id: cloudId.nullish(), ...typedKeys }),
  'license.joinBusiness': () =>
    z.object({
      org_code: z
        .string()
        .max(20)
        .refine((code) => code.replace(/\D/g, '').length === 6, 'The business code is six digits'),
      username: z.string().trim().min(1).max(60),
      password: z.string().min(1).max(200),
    }),
  'onboarding.joinStatus': () => empty,
  'onboarding.joinCancel': () => empty,
};
