import { ensureIndexes } from '../db/indexes.ts';
import { seedDatabase } from '../db/seeds/index.ts';
import { AppContext } from '../host/context.ts';
import { setPlatform } from '../host/platform.ts';
import { dispatch } from '../ipc/dispatch.ts';
import { registerAllHandlers } from '../ipc/handlers.ts';
import type { OnboardingInput } from '../ipc/schemas/onboarding.ts';
import type { BootstrapPayload } from '../services/app/records.ts';
import { CloudServices } from '../services/cloud/cloudServices.ts';
import { openEmptyDatabase } from './database.ts';
import { createTestPlatform } from './platform.ts';

export const setUpAnswers: OnboardingInput = {
  business_name: 'Corner Shop',
  business_type: 'retail',
  currency: 'USD',
  admin: { full_name: 'Ada Owner', username: 'ada', password: 'open sesame' },
};

/** The program as it stands at its first start, before the set-up wizard. */
export function openNewInstallation() {
  const { db, folder, close } = openEmptyDatabase();
  const platform = createTestPlatform(folder);
  setPlatform(platform);
  ensureIndexes(db);
  seedDatabase(db, 'general');
  registerAllHandlers();
  const app = new AppContext();
  app.db = db;
  app.cloud = new CloudServices(app, platform);
  return {
    db,
    app,
    platform,
    close,
    async setUp(answers: OnboardingInput): Promise<BootstrapPayload> {
      const reply = await dispatch(app, 'settings.completeOnboarding', answers);
      if (!reply.ok) throw new Error(reply.error.message);
      return reply.data as BootstrapPayload;
    },
  };
}
