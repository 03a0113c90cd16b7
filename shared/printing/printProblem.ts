/*
 * Recognises an English print problem by its catalogue text and translates it again with the
 * values found in it. The patterns are built on the first call and kept; the first that matches
 * decides.
 */
import { englishCatalogue } from '../i18n/english.ts';
import { compile } from '../i18n/syntax.ts';
import type { Translator } from '../i18n/translator.ts';

type Pattern = { key: string; matches: RegExp };

let patterns: readonly Pattern[] | undefined;

function problemPatterns(): readonly Pattern[] {
  patterns ??= [...englishCatalogue()].flatMap(([key, text]) => {
    if (!key.startsWith('errors.print_problem.')) return [];
    const source = compile(text).map((node) => {
      if (typeof node === 'string') return RegExp.escape(node);
      // An argument becomes a named group, so its value can be handed back under the same name.
      return node.type === 'arg' ? `(?<${node.name}>.+)` : '';
    });
    // The `s` flag lets a value run over several lines.
    return { key, matches: new RegExp(`^${source.join('')}$`, 's') };
  });
  return patterns;
}

/** A text of the print log in the reader's language. What the system or the printer said itself stays as it is. */
export function printProblem(translator: Pick<Translator, 'tk'>, text: string): string {
  for (const { key, matches } of problemPatterns()) {
    const found = matches.exec(text);
    if (!found) continue;
    // A value may itself be a known problem, so each is translated before it is put into the outer
    // text.
    const params = Object.entries(found.groups ?? {}).map(([name, value]) => [
      name,
      printProblem(translator, value),
    ]);
    return translator.tk(key, Object.fromEntries(params));
  }
  return text;
}
