import { setPriority } from 'node:os';

import { INSPECTIONS, inspect } from './inspect.ts';

// Started by inspection.ts: looks into one file and writes what it found.
const [kind, file] = process.argv.slice(2);
const known = Object.keys(INSPECTIONS).find((name) => name === kind) as keyof typeof INSPECTIONS | undefined;
if (!known || !file) throw new Error('Tell what to look for and in which file');
if (known === 'thorough') stepBack();
process.stdout.write(JSON.stringify(inspect(known, file)));

/** The daily check has all night; the till comes first. */
function stepBack(): void {
  try {
    setPriority(10);
  } catch {}
}
