/*
 * Merges the Hindi text maps into one flat object when the module loads.
 */
import { auth } from './auth.ts';
import { business } from './business.ts';
import { common } from './common.ts';
import { errors } from './errors.ts';
import { nav } from './nav.ts';
import { onboarding } from './onboarding.ts';
import { shell } from './shell.ts';
import { staff } from './staff.ts';

/**
 * Later spreads win: a key in both common and business silently keeps the business text.
 */
export const texts = {
  ...common,
  ...nav,
  ...shell,
  ...auth,
  ...onboarding,
  ...staff,
  ...errors,
  ...business,
};
