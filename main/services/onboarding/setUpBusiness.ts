import type { AppContext } from '../../host/context.ts';
import type { OnboardingInput } from '../../ipc/schemas/onboarding.ts';
import type { BootstrapPayload } from '../app/records.ts';
import { noteSignIn } from '../users/noteSignIn.ts';
import { completeOnboarding } from './completeOnboarding.ts';

/** Anybody may set the business up, once: afterwards the owner whom they named is signed in. */
export function setUpBusiness(ctx: AppContext, answers: OnboardingInput): BootstrapPayload {
  const before = ctx.settings();
  const nobody = { ...ctx.serviceContext(), user: null, branchId: null };
  const { user_id } = completeOnboarding(nobody, answers);
  ctx.setSession(noteSignIn(nobody, user_id, 'password'));
  ctx.settingsChanged(before);
  return ctx.bootstrap();
}
