import { staffAudit } from './audit.ts';
import { staffAccount } from './account.ts';
import { staffUsers } from './users.ts';
import { staffAuthorize } from './authorize.ts';
import { staffAvatar } from './avatar.ts';
import { staffHighlights } from './highlights.ts';
import { staffPushCategories } from './pushCategories.ts';
import { staffSignIn } from './signIn.ts';

export const staff = {
  ...staffAudit,
  ...staffAccount,
  ...staffUsers,
  ...staffAuthorize,
  ...staffAvatar,
  ...staffHighlights,
  ...staffPushCategories,
  ...staffSignIn,
} as const;
