import { staffAuthorize } from './authorize.ts';
import { staffAvatar } from './avatar.ts';
import { staffHighlights } from './highlights.ts';
import { staffPushCategories } from './pushCategories.ts';
import { staffSignIn } from './signIn.ts';
import { staffTrail } from './trail.ts';

export const staff = {
  ...staffAuthorize,
  ...staffAvatar,
  ...staffHighlights,
  ...staffPushCategories,
  ...staffSignIn,
  ...staffTrail,
} as const;
