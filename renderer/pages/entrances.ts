import type { Entrances } from '../core/pages.ts';

/**
 * The screens that a window shows before anybody is signed in, or without asking who is. The gate decides when;
 * one that is missing here is told as missing.
 */
// biome-ignore format: one screen a line, so that additions never meet
export const ENTRANCES: Entrances = {
  customerDisplay: () => import('./display/CustomerDisplay.tsx'),
  setUp: () => import('./onboarding/OnboardingPage.tsx'),
  signIn: () => import('./signIn/SignInPage.tsx'),
};
