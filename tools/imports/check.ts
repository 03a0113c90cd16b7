// Part of `npm run lint`: every import must follow the layers. Biome looks for import cycles.
import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

import { importProblem, importsOf } from './rules.ts';

const root = join(import.meta.dirname, '..', '..');

for (const path of globSync('{main,renderer,shared}/**/*.{ts,tsx}', { cwd: root }).sort()) {
  for (const found of importsOf(path.replaceAll('\\', '/'), readFileSync(join(root, path), 'utf8'))) {
    const problem = importProblem(found);
    if (!problem) continue;
    console.error(`${found.from}:${found.line} imports ${found.to}\n  ${problem}\n`);
    process.exitCode = 1;
  }
}
