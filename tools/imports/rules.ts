/*
 * Finds the imports in a source text and tells for each which rule of the layers it breaks.
 * `importsOf` first rewrites relative targets to start at the project's root, because the rules
 * compare the beginnings of paths. `importProblem` handles what holds everywhere and then passes
 * the import on to the rules for `main/` or for the screens. The first broken rule gives the
 * message, so the order of the checks matters.
 */
import { posix } from 'node:path';

import { floorOf, SCREEN_LAYERS, servicesBelow } from './layers.ts';

/** Both paths start at the project's root. A package or a module of Node keeps its name. */
export type Import = { from: string; to: string; line: number; typeOnly: boolean; dynamic: boolean };

/**
 * Static imports have to begin a line, while `import(` may stand anywhere in one; only single
 * quotes are recognised. The braces may span several lines. A `type` inside the braces isn't
 * captured, so `import { type A, B }` counts as an import of values.
 */
const IMPORT =
  /^(?:import|export)\s+(type\s+)?(?:[\w\s,*]|\{[^}]*\})*?\bfrom\s+'([^']+)'|^import\s+'([^']+)'|(typeof\s+)?\bimport\(\s*'([^']+)'/gm;

/**
 * One of the three target groups is set in every match. From `main/services/inventory/a.ts`,
 * `'../catalogue/a.ts'` becomes `main/services/catalogue/a.ts`. The line is one more than the
 * number of line breaks before the match. A `typeof import(...)` is both type-only and dynamic.
 */
export function importsOf(from: string, source: string): Import[] {
  return [...source.matchAll(IMPORT)].map((match) => {
    const [, type, named, bare, typeQuery, dynamic] = match;
    const target = (named ?? bare ?? dynamic)!;
    return {
      from,
      to: target.startsWith('.') ? posix.join(posix.dirname(from), target) : target,
      line: source.slice(0, match.index).split('\n').length,
      typeOnly: Boolean(type ?? typeQuery),
      dynamic: dynamic !== undefined,
    };
  });
}

const TABLE = 'tools/imports/layers.ts';
const isTestCode = (path: string) => /\.test\.tsx?$|^(main|renderer|shared)\/testing\//.test(path);
const isRecords = (path: string) => /^main\/(services|host|platform)\/(.+\/)?records\.ts$/.test(path);
const isChannels = (path: string) => /^main\/(services|host)\/.+\/channels\.ts$/.test(path);
/**
 * The first folder below `parent`: `sales` for `main/services/sales/checkout/checkout.ts`, and
 * undefined for a file directly in `parent` or outside it.
 */
const folderIn = (parent: string, path: string) => new RegExp(`^${parent}/([^/]+)/`).exec(path)?.[1];

/** Why an import is not allowed, and what may be imported instead; null when it is in order. */
export function importProblem(found: Import): string | null {
  const { from, to } = found;
  if (from.startsWith('shared/')) {
    return /^(main|renderer|bridge|tools)\/|^node:/.test(to) ? 'shared/ imports only from shared/.' : null;
  }
  if (from.startsWith('main/') && to.startsWith('renderer/')) return 'main/ never imports from renderer/.';
  // Test code is free of the layers, but comes after the two checks above, so it still can't reach
  // from `main/` into `renderer/`.
  if (isTestCode(from)) return null;
  if (isTestCode(to) || /^(tools|journeys)\//.test(to)) return 'The program imports no tests and no tools.';
  return from.startsWith('main/') ? mainProblem(found) : screenProblem(found);
}

function mainProblem({ from, to, typeOnly }: Import): string | null {
  // Decided here for good, and for types as well: neither the floors nor the service layers are
  // asked about these files.
  if (isRecords(from) || from === 'main/ipc/answers.ts') {
    return isRecords(to) || /^shared\/|^main\/db\/tables\.ts$|^main\/ipc\/(contract\.ts$|schemas\/)/.test(to)
      ? null
      : 'The screens read these types too: import only from shared/, db/tables.ts, the contract, the schemas and other records.ts.';
  }
  if (from.startsWith('main/db/') && /^main\/(services|host|ipc|platform)\//.test(to)) {
    return 'main/db/ imports only from itself, shared/ and the files directly in main/.';
  }
  if (floorOf(from) < 0) return `${from} has no floor yet: add its folder to ${TABLE}.`;
  // Packages have no floor and pass. A target in `main/` that the table doesn't name has floor -1,
  // so it is never above.
  if (!typeOnly && to.startsWith('main/') && floorOf(to) > floorOf(from)) {
    return `${to} stands above this file, which may import only its types (${TABLE}).`;
  }
  const own = folderIn('main/services', from);
  const other = folderIn('main/services', to);
  // Has to come before the exemption for `channels.ts` further down, which would otherwise let one
  // domain's channels import another's.
  if (isChannels(to) && from !== 'main/ipc/handlers.ts' && !(isChannels(from) && own === other)) {
    return 'Only main/ipc/handlers.ts imports a channels.ts. Move what you need into a file of its own.';
  }
  if (!own) return null;
  const below = servicesBelow(own);
  if (!below) return `main/services/${own}/ has no layer yet: add it to ${TABLE}.`;
  if (!other || other === own || below.includes(other)) return null;
  if (isChannels(from) || (typeOnly && isRecords(to))) return null;
  return (
    `${own} may import from these services: ${below.join(', ') || 'none'}; and types from any records.ts. ` +
    `Call ${other} from a channels.ts, or read its rows with SQL (${TABLE}).`
  );
}

function screenProblem({ from, to, typeOnly, dynamic }: Import): string | null {
  // A module of Node is refused even as a type, since it is neither a records file nor in
  // `main/ipc/`.
  if (/^main\/|^node:/.test(to)) {
    return typeOnly && (isRecords(to) || to.startsWith('main/ipc/'))
      ? null
      : 'Screens take only types from main/ (`import type`), from a records.ts or main/ipc/. Shared values belong in shared/.';
  }
  const own = folderIn('renderer', from);
  // The files directly in renderer/ put the layers together.
  if (!own || !to.startsWith('renderer/')) return null;
  const layer = SCREEN_LAYERS.findIndex((folders) => folders.includes(own));
  if (layer < 0) return `renderer/${own}/ has no layer yet: add it to ${TABLE}.`;
  // The importer's own row and those before it: `kit` is in the second, so it gets core, theme and
  // kit.
  const allowed = SCREEN_LAYERS.slice(0, layer + 1).flat();
  if (!allowed.includes(folderIn('renderer', to) ?? '')) {
    return `renderer/${own}/ may import from: ${allowed.join(', ')} (${TABLE}).`;
  }
  const page = folderIn('renderer/pages', from);
  // The one list that may reach into other pages, and only through `import()`.
  const isScreenList = dynamic && from === 'renderer/pages/settings/sectionScreens.ts';
  if (page && to.startsWith('renderer/pages/') && folderIn('renderer/pages', to) !== page && !isScreenList) {
    return 'A page imports from its own folder and from shell, features, kit, core and theme. What two domains share belongs in renderer/features/.';
  }
  const feature = folderIn('renderer/features', to);
  const index = `renderer/features/${feature}/index.ts`;
  // A feature's own files import each other freely. From outside, a static import goes through the
  // index, while a dynamic one may name any file.
  if (feature && feature !== folderIn('renderer/features', from) && to !== index && !dynamic) {
    return `Import this feature through ${index}.`;
  }
  return null;
}
