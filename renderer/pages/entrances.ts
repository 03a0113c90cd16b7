import type { Entrances } from '../core/pages.ts';
import SignInPage from './signIn/SignInPage.tsx';

/** The screens that a window shows before anybody is signed in, or without asking who is. The gate decides when. */
// biome-ignore format: one screen a line, so that additions never meet
export const ENTRANCES: Entrances = {
  customerDisplay: () => import('./display/CustomerDisplay.tsx'),
  ownerSetupNeeded: () => import('./signIn/workspace/OwnerSetupNeeded.tsx'),
  setUp: () => import('./onboarding/Onboarding.tsx'),
  timeClock: () => import('./staff/TimeClock.tsx'),
  workspaceSignIn: () => import('./signIn/workspace/WorkspaceSignIn.tsx'),
  lanUnreachable: () => import('./link/LanUnreachable.tsx'),
  // Nearly every start ends here, so it comes with the first script.
  signIn: { default: SignInPage },
};
