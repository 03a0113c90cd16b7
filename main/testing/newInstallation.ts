/*
 * Opens an empty database, gives it indexes and seed data, and builds an application context and a
 * test platform around it. Requests of a test go through `call`, which dispatches them under this
 * installation's platform and turns a refused reply into a rejection. `setUp` is one such request,
 * for which `setUpAnswers` holds ready answers.
 */
import { ensureIndexes } from '../db/indexes.ts';
import { seedDatabase } from '../db/seeds/index.ts';
import { AppContext } from '../host/context.ts';
import type { ChannelAnswer } from '../ipc/answers.ts';
import type { Channel } from '../ipc/contract.ts';
import { dispatch } from '../ipc/dispatch.ts';
import { registerAllHandlers } from '../ipc/handlers.ts';
import type { ChannelInput } from '../ipc/schemas/index.ts';
import type { OnboardingInput } from '../ipc/schemas/onboarding.ts';
import { runWithPlatform, setPlatform } from '../platform/platform.ts';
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
  // Changes the paths in place before the platform is set, so that it names the database that is
  // really open.
  Object.assign(platform.paths, { database: db.path });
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
    /** Sends a request as nobody. Rejects with the error. */
    async call<C extends Channel>(channel: C, payload?: ChannelInput<C>): Promise<ChannelAnswer<C>> {
      const reply = await runWithPlatform(platform, () => dispatch(app, channel, payload));
      if (reply.ok) return reply.data as ChannelAnswer<C>;
      // The reply's error fields are copied onto a real Error, so a test can check them beside the
      // message.
      throw Object.assign(new Error(reply.error.message), reply.error);
    },
    setUp(answers: OnboardingInput): Promise<BootstrapPayload> {
      // Relies on `this`, so call it on the returned object and don't destructure it.
      return this.call('settings.completeOnboarding', answers);
    },
  };
}
