/*
 * Feeds single import statements through `importsOf` and `importProblem` together, as the lint
 * check does, without reading files. The first table holds imports that must be refused, each with
 * a part of the expected message; the second holds imports that look similar but are allowed. The
 * paths are only text, so the files they name needn't exist.
 */
import { expect, test } from 'vitest';

import { importProblem, importsOf } from './rules.ts';

/**
 * Gives one entry per import found, null for an allowed one.
 */
const problems = (file: string, source: string) => importsOf(file, source).map(importProblem);

// biome-ignore format: one case a line
test.each([
  ['renderer/kit/Card.tsx', `import { A } from '../pages/catalogue/A.tsx';`, 'may import from: core, theme, kit'],
  ['renderer/features/stock/a.ts', `const a = () => import('../../shell/menu.ts');`, 'may import from'],
  ['renderer/pages/inventory/a.ts', `import '../catalogue/products.css';`, 'belongs in renderer/features/'],
  ['renderer/pages/inventory/a.ts', `import { A } from '../../features/stock/A.tsx';`, 'stock/index.ts'],
  ['renderer/core/a.ts', `import { type A, B } from '../../main/ipc/contract.ts';`, 'only types'],
  ['main/services/inventory/a.ts', `import {\n  a,\n  b,\n} from '../catalogue/a.ts';`, 'inventory may import from'],
  ['main/services/cash/a.ts', `export * from '../inventory/a.ts';`, 'cash may import from'],
  ['main/services/gym/a.ts', `import { a } from '../crm/a.ts';`, 'gym may import from'],
  ['main/services/sales/a.ts', `import { a } from '../cash/channels.ts';`, 'Only main/ipc/handlers.ts'],
  ['main/services/sales/records.ts', `import type { A } from './checkout.ts';`, 'The screens read these types'],
  ['main/services/novel/a.ts', `import { a } from '../../db/rows.ts';`, 'has no layer yet'],
  ['main/services/sales/a.ts', `import { a } from '../../testing/shop.ts';`, 'no tests'],
  ['main/db/a.ts', `import type { A } from '../services/audit/audit.ts';`, 'main/db/ imports only'],
  ['main/errors.ts', `import { a } from './db/rows.ts';`, 'stands above'],
  ['main/platform/a.ts', `import { a } from '../services/audit/audit.ts';`, 'stands above'],
  ['main/ipc/registry.ts', `import { a } from './dispatch.ts';`, 'stands above'],
  ['main/services/sales/a.ts', `import { type A, b } from '../../host/context.ts';`, 'stands above'],
  ['main/services/sales/channels.ts', `import { a } from '../../ipc/dispatch.ts';`, 'stands above'],
  ['main/novel/a.ts', `import { a } from '../errors.ts';`, 'has no floor yet'],
  ['shared/a.ts', `import { join } from 'node:path';`, 'only from shared/'],
])('%s may not %s', (file, source, advice) => {
  // The list must have exactly one entry, so a statement that the pattern overlooks fails here
  // too. Matching part of the message shows which rule refused it.
  expect(problems(file, source)).toEqual([expect.stringContaining(advice)]);
});

// The exceptions to the rules above: a type from a higher floor, a file that two floors name, a
// service earlier in the same chain, a `channels.ts` reaching upwards, a type from a `records.ts`,
// and the dynamic imports of the settings screens.
test.each([
  ['main/services/sales/a.ts', `import type { AppContext } from '../../host/context.ts';`],
  ['main/ipc/dispatch.ts', `import { a } from '../services/users/lastSeen.ts';`],
  ['main/services/catalogue/imports/a.ts', `import { a } from '../../inventory/a.ts';`],
  ['main/services/audit/channels.ts', `import { a } from '../sales/a.ts';`],
  ['main/services/ledger/a.ts', `import type { A } from '../sales/records.ts';`],
  ['renderer/pages/settings/sectionScreens.ts', `const a = () => import('../printing/A.tsx');`],
])('%s may %s', (file, source) => {
  // An empty list would mean that no import was recognised, so `[null]` proves more than the
  // absence of a problem.
  expect(problems(file, source)).toEqual([null]);
});
