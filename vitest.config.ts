import { defineConfig } from 'vitest/config';

/** A test file that uses `vi.mock`, or needs modules that nobody has used yet, gets a process of its own. */
const ISOLATED = '{main,shared}/**/*.isolated.test.ts';

export default defineConfig({
  test: {
    // Failures are repeated at the end of `npm test` by their messages alone, which then need the values whole.
    chaiConfig: { truncateThreshold: 1000 },
    // Only for what hangs: what takes a minute alone takes many on a slow computer that is busy.
    testTimeout: 600_000,
    hookTimeout: 600_000,
    expect: { poll: { timeout: 60_000 } },
    // A test says where its business is. Where the computer stands decides none.
    env: { TZ: 'UTC' },
    // Several checkouts can share a computer. `VITEST_MAX_WORKERS` raises it.
    maxWorkers: 2,
    projects: [
      {
        extends: true,
        test: {
          // Node loads these files itself, and each worker loads the program once for all its test files.
          // Timers, spies and stubs are restored for the next file; a test restores any other module state itself.
          name: 'main',
          include: ['{main,shared}/**/*.test.ts'],
          exclude: [ISOLATED],
          setupFiles: ['main/testing/restoreGlobals.ts'],
          isolate: false,
          experimental: { viteModuleRunner: false, nodeLoader: false },
        },
      },
      {
        extends: true,
        test: { name: 'isolated', include: ['{bridge,renderer,tools}/**/*.test.{ts,tsx}', ISOLATED] },
      },
    ],
  },
});
