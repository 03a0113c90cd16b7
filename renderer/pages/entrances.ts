import type { PageModule } from './routes.ts';

/**
 * The screens that a window shows before anybody is signed in, or without asking who is. The gate decides when;
 * one that is missing here is told as missing.
 */
// biome-ignore format: one screen a line, so that additions never meet
export const ENTRANCES: Partial<Record<Entrance, () => Promise<PageModule>>> = {
  setUp: () => import('./onboarding/OnboardingPage.tsx'),
  signIn: () => import('./signIn/SignInPage.tsx'),
};

export type Entrance =
  /** The first-run set-up. */
  | 'setUp'
  | 'signIn'
  /** The main till of a linked one does not answer. The store holds the message; `load` tries again. */
  | 'lanUnreachable'
  | 'timeClock'
  | 'customerDisplay';
