import { adjust } from './adjust.ts';
import { movements } from './movements.ts';
import { page } from './page.ts';

export const inventory = {
  ...adjust,
  ...movements,
  ...page,
} as const;
