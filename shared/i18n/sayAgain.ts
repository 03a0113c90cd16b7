import { englishCatalogue } from './english.ts';
import { compile } from './syntax.ts';
import type { Translator } from './translator.ts';

type Pattern = { key: string; matches: RegExp };

/** The keys whose texts the main process writes in English, for a log or another computer. */
const PREFIXES = ['errors.print_problem.', 'errors.unavailable.', 'notifications.notice.'];

let patterns: readonly Pattern[] | undefined;

function englishPatterns(): readonly Pattern[] {
  patterns ??= [...englishCatalogue()].flatMap(([key, text]) => {
    if (!PREFIXES.some((prefix) => key.startsWith(prefix))) return [];
    const source = compile(text).map((node) => {
      if (typeof node === 'string') return RegExp.escape(node);
      return node.type === 'arg' ? `(?<${node.name}>.+)` : '';
    });
    return { key, matches: new RegExp(`^${source.join('')}$`, 's') };
  });
  return patterns;
}

/** An English text of the main process in the reader's language. What a printer or the system said stays as it is. */
export function sayAgain(translator: Pick<Translator, 'tk'>, text: string): string {
  for (const { key, matches } of englishPatterns()) {
    const found = matches.exec(text);
    if (!found) continue;
    const params = Object.entries(found.groups ?? {}).map(([name, value]) => [
      name,
      sayAgain(translator, value),
    ]);
    return translator.tk(key, Object.fromEntries(params));
  }
  return text;
}
