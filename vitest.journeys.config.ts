import { defineConfig } from 'vitest/config';

/** What a person does in the program's real windows. */
export default defineConfig({
  test: {
    // Failures are repeated at the end of `npm test` by their messages alone, which then need the values whole.
    chaiConfig: { truncateThreshold: 1000 },
    include: ['journeys/**/*.journey.ts'],
    globalSetup: 'tools/buildFirst.mjs',
    testTimeout: 120_000,
    hookTimeout: 120_000,
    maxWorkers: 2,
  },
});
