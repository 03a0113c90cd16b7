import { movements } from './movements.ts';

export const inventory = {
  ...movements,
} as const;
