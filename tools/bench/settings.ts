/*
 * Times reading the settings and modules through one `AppContext` on an otherwise empty database,
 * first with nothing changed between reads, then with a setting written for each round. Three
 * large pictures are stored beforehand, so any reading or parsing of the settings has to carry
 * them.
 */
import { AppContext } from '../../main/host/context.ts';
import { setSetting } from '../../main/services/settings/options.ts';
import { updateSettings } from '../../main/services/settings/settings.ts';
import { asOwner, openEmptyDatabase } from '../../main/testing/database.ts';
import type { BenchRow } from './bench.ts';
import { medianTime } from './measure.ts';

/** Every request asks for settings and modules several times. */
export async function benchSettings(): Promise<BenchRow[]> {
  const database = openEmptyDatabase();
  const app = new AppContext();
  app.db = database.db;
  const owner = asOwner(database.db);
  updateSettings(owner, { onboarded: true });
  // 800,000 bytes become some 1.07 million characters in base64.
  const picture = `data:image/png;base64,${Buffer.alloc(800_000, 9).toString('base64')}`;
  updateSettings(owner, {
    receipt: { logo_path: picture },
    branding: { logo_path: picture, logo_dark_path: picture },
  });
  try {
    const unchanged = medianTime(500, () => {
      for (let i = 0; i < 100; i++) app.settings();
    });
    const modules = medianTime(500, () => {
      for (let i = 0; i < 100; i++) app.modules();
    });
    // The random value makes each write a real change.
    const changed = medianTime(
      50,
      () => app.settings(),
      () => setSetting(database.db, 'bench', Math.random()),
    );
    // A round makes 100 calls and is timed in milliseconds, so 0.5 ms a round is 5 µs a call,
    // hence the factor 10.
    return [
      { name: 'settings through the context, nothing changed', value: unchanged * 10, unit: 'µs', limit: 20 },
      { name: 'modules in force, nothing changed', value: modules * 10, unit: 'µs', limit: 20 },
      {
        name: 'settings with three pictures of 800 KB, after a change',
        value: changed,
        unit: 'ms',
        limit: 15,
      },
    ];
  } finally {
    database.close();
  }
}
