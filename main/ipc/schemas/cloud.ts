/*
 * Describes the input for choosing between the platform and one's own servers, and for testing a
 * server's address.
 */
import { z } from 'zod';

import { isAllowedServiceUrl } from '../../../shared/cloud/serviceUrl.ts';
import { empty } from './parts.ts';

/**
 * The address is trimmed before isAllowedServiceUrl sees it, so a pasted space doesn't decide the
 * result.
 */
const serviceUrl = z
  .string()
  .trim()
  .max(300)
  .refine(isAllowedServiceUrl, 'Use an https address, or http only for a server on your own network');
const provider = z.enum(['platform', 'own']);

/**
 * Only mode is required when saving: { mode: 'own' } comes out with sync, backups and email set to
 * 'platform' and both addresses null. Defaults replace a missing value, not a null.
 */
export const cloudSchemas = {
  'platform.status': () => empty,
  'platform.refresh': () => empty,
  'platform.saveChoice': () =>
    z.object({
      mode: provider,
      sync: provider.default('platform'),
      sync_url: serviceUrl.nullable().default(null),
      backups: provider.default('platform'),
      backup_url: serviceUrl.nullable().default(null),
      email: provider.default('platform'),
    }),
  'platform.testConnection': () => z.object({ url: serviceUrl }),
};
