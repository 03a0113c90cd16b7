/*
 * Runs the set-up for somebody not yet signed in, then signs the new owner in, announces the
 * changed settings and returns what the app starts with. Sample data comes last and may fail
 * without undoing any of this: the user then gets a warning.
 */
import { english } from '../../../shared/i18n/english.ts';
import type { ServiceContext } from '../../context.ts';
import type { AppContext } from '../../host/context.ts';
import type { OnboardingInput } from '../../ipc/schemas/onboarding.ts';
import { platform } from '../../platform/platform.ts';
import type { BootstrapPayload } from '../app/records.ts';
import { demoSeedAvailable, seedDemo } from '../demo/demo.ts';
import { nameTimeZone } from '../settings/clock.ts';
import { noteSignIn } from '../users/noteSignIn.ts';
import { completeOnboarding } from './completeOnboarding.ts';

/** Anybody may set the business up, once: afterwards the owner whom they named is signed in. */
export function setUpBusiness(ctx: AppContext, answers: OnboardingInput): BootstrapPayload {
  // Read before anything changes, because settingsChanged is given the old settings.
  const before = ctx.settings();
  const nobody = { ...ctx.serviceContext(), user: null, branchId: null };
  const { user_id } = completeOnboarding(nobody, answers);
  nameTimeZone(nobody);
  // Reached only if the set-up went through; when it throws, no session is set.
  ctx.setSession(noteSignIn(nobody, user_id, 'password'));
  ctx.settingsChanged(before);
  // A new context is taken here, as `nobody` was made before the sign-in.
  if (answers.seed_demo && !loadSampleData(ctx.serviceContext(), ctx.settings().business_type)) {
    ctx.broadcast('event.notification', {
      kind: 'demo',
      title: english('notifications.notice.sample_failed'),
      body: english('notifications.notice.sample_later'),
      level: 'warning',
    });
  }
  return ctx.bootstrap();
}

/** The set-up stands without it, and the settings go on offering the sample data. */
function loadSampleData(ctx: ServiceContext, businessType: string): boolean {
  try {
    // Where no sample data is on offer, this still counts as success and no warning is sent.
    if (demoSeedAvailable(ctx)) seedDemo(ctx, businessType);
    return true;
  } catch (error) {
    platform().log.error('The sample data could not be loaded', error);
    return false;
  }
}
