/*
 * Describes the input for listing, tracing and deciding approvals, with one shared list of areas.
 */
import { z } from 'zod';

import { APPROVAL_AREAS } from '../../../shared/settings/approvals.ts';
import { id } from './parts.ts';
import { approvalLevel } from './settingsPatch.ts';

const area = z.enum(APPROVAL_AREAS);

/**
 * A limit of 0 or 501 is refused, not clamped. A decision must state `approve`, so leaving it out
 * never counts as a refusal.
 */
export const approvalSchemas = {
  'approvals.list': () =>
    z.object({
      scope: z.enum(['waiting', 'pending', 'recent']).optional(),
      limit: z.int().min(1).max(500).optional(),
    }),
  'approvals.trail': () => z.object({ area, entity_id: id }),
  'approvals.decide': () => z.object({ id, approve: z.boolean(), note: z.string().max(1000).nullish() }),
  'approvals.approvers': () => z.object({ area, level: approvalLevel() }),
};
