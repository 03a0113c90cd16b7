import { workshop } from './workshop.ts';

export const fashion = {
  ...workshop,
} as const;
