import { defineConfig } from 'vitest/config';

/** What a person does in the program's real windows. */
export default defineConfig({
  test: {
    include: ['journeys/**/*.journey.ts'],
    globalSetup: 'tools/buildFirst.mjs',
    testTimeout: 120_000,
    hookTimeout: 120_000,
    maxWorkers: 2,
  },
});
