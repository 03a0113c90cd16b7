import { adjust } from './adjust.ts';
import { movements } from './movements.ts';

export const inventory = {
  ...adjust,
  ...movements,
} as const;
