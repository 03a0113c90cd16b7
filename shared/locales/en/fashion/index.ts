import { fashionAgo } from './ago.ts';

export const fashion = { ...fashionAgo } as const;
