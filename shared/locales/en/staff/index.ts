/*
 * Merges the staff texts, which are split by topic, into one flat table. Each imported table
 * already carries full dotted keys, so merging adds no prefix and a text is found by the same key
 * as in its own module. A new topic needs both an import and a spread here before its texts are
 * part of the result.
 */
import { staffAccount } from './account.ts';
import { staffApprovals } from './approvals.ts';
import { staffAudit } from './audit.ts';
import { staffAuditActions } from './auditActions.ts';
import { staffAuthorize } from './authorize.ts';
import { staffAvatar } from './avatar.ts';
import { staffHighlights } from './highlights.ts';
import { staffMyDay } from './myDay.ts';
import { staffPushCategories } from './pushCategories.ts';
import { staffSignIn } from './signIn.ts';
import { staffTimeClock } from './timeClock.ts';
import { staffTrail } from './trail.ts';
import { staffUsers } from './users.ts';

/**
 * Spread order matters only when two tables hold the same key: the later one silently wins.
 * Prefixes do not rule this out, since one prefix can be filled from several modules. The trail
 * table also holds "staff.approvals." keys and comes after the approvals table, and both the
 * highlights and the sign-in tables add "staff.license." keys. Check for an existing key before
 * adding one under a shared prefix.
 */
export const staff = {
  ...staffApprovals,
  ...staffMyDay,
  ...staffAudit,
  ...staffAuditActions,
  ...staffAccount,
  ...staffUsers,
  ...staffAuthorize,
  ...staffAvatar,
  ...staffHighlights,
  ...staffPushCategories,
  ...staffSignIn,
  ...staffTimeClock,
  ...staffTrail,
} as const;
