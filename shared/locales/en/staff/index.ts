import { staffAuthorize } from './authorize.ts';
import { staffAvatar } from './avatar.ts';
import { staffHighlights } from './highlights.ts';
import { staffPushCategories } from './pushCategories.ts';
import { staffSignIn } from './signIn.ts';

export const staff = {
  ...staffAuthorize,
  ...staffAvatar,
  ...staffHighlights,
  ...staffPushCategories,
  ...staffSignIn,
} as const;
