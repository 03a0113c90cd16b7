/** The search of the guide, the features and the screens. */

import { FEATURE_CATALOG } from '../../../../shared/business/features.ts';
import type { ModuleKey } from '../../../../shared/business/modules.ts';
import { topicsInUse, topicTexts } from '../../../../shared/help/topics.ts';
import { englishOf } from '../../../../shared/i18n/english.ts';
import { NAV_ITEMS, navItem } from '../../../../shared/navigation/navItems.ts';
import { MODULE_NAV } from '../../../../shared/navigation/navPlaces.ts';
import { text } from './input.ts';
import { type AiTool, field, inputSchema, type ToolContext } from './tool.ts';

/**
 * Matched against whole words before any ending is cut, so "does" is dropped as it stands. Words
 * under three letters need no place here, because `terms` drops them by length.
 */
const STOP = new Set(
  'the and for how can what where when who why does with from into this that have has are was were you your our cant not'.split(
    ' ',
  ),
);

export function terms(question: string): string[] {
  const words = question
    .toLowerCase()
    .split(/[^\p{L}\p{M}\p{N}]+/u)
    .filter((word) => word.length >= 3 && !STOP.has(word));
  // Endings go because the search looks for a stem inside a text, so "refunds" also finds
  // "refund". A word that is nothing but an ending, such as "ing", is kept whole: an empty stem
  // would be found in every text. The set is made after the cutting, so that "refund" and
  // "refunds" count once.
  return [...new Set(words.map((word) => word.replace(/(ing|es|s)$/, '').slice(0, 12) || word))];
}

/**
 * Takes the first place listed for the module. Without a module or a place the result is falsy,
 * and spreading it adds no keys.
 */
function menuFor(module?: ModuleKey) {
  const key = module && MODULE_NAV.get(module)?.[0];
  return key && { menu: navItem(key).label, route: navItem(key).path };
}

function searchHelp({ moduleOn }: Pick<ToolContext, 'moduleOn'>, question: string, max = 5): object[] {
  const words = terms(question);
  // A word counts once in a field, however often it occurs there. One that is in a guide's title
  // and in its steps scores 3 + 1 = 4.
  const score = (...fields: [text: string, weight: number][]) =>
    fields.reduce(
      (sum, [text, weight]) =>
        sum + weight * words.filter((word) => text.toLowerCase().includes(word)).length,
      0,
    );
  const inUse = ({ module }: { module?: ModuleKey }) => !module || moduleOn(module);

  // The extra point puts a guide ahead of a feature or screen that matches equally well. It is
  // added only to a score above zero; otherwise every guide would pass the filter below.
  const topics = topicsInUse(moduleOn).map((topic) => {
    const { title, tags, steps } = topicTexts(topic, (key) => englishOf({ key }));
    const points = score([title, 3], [tags, 2], [steps.join(' '), 1]);
    return { points: points && points + 1, item: { kind: 'guide', title, steps, ...menuFor(topic.module) } };
  });
  // Features that are switched off stay in, unlike the screens below, and say how to get them
  // instead of where they are.
  const features = FEATURE_CATALOG.map(({ key, label, description }) => ({
    points: score([label, 3], [key.replaceAll('_', ' '), 3], [description, 1]),
    item: {
      kind: 'feature',
      title: label,
      what_it_does: description,
      switched_on: moduleOn(key),
      ...(moduleOn(key)
        ? menuFor(key)
        : { how_to_get_it: 'An owner or administrator switches it on in Settings › Modules.' }),
    },
  }));
  // The manual's entries are the menu's own, so that they never describe a screen that has changed.
  const screens = NAV_ITEMS.filter(inUse).map(({ label, hint, path }) => ({
    points: score([label, 3], [hint, 1]),
    item: { kind: 'manual', guide: 'Screens', title: label, text: hint, menu: label, route: path },
  }));

  // The sort is stable, so with equal points guides come before features, and features before
  // screens.
  return [...topics, ...features, ...screens]
    .filter(({ points }) => points > 0)
    .sort((a, b) => b.points - a.points)
    .slice(0, max)
    .map(({ item }) => item);
}

export const howTo: AiTool = {
  name: 'how_to',
  description:
    'Searches this business’s own guide for how to do something in Zorvaline: the steps, the screen and menu it is on, and whether a feature is switched on here. Use for "how do I…", "where do I find…", "can it…". Answer from what it returns; if nothing fits, say so rather than guessing.',
  schema: inputSchema(
    { question: field.text('What they are trying to do, in a few English words.') },
    'question',
  ),
  branchAware: true,
  available: () => true,
  async run(ctx, input) {
    const question = text(input.question, 300);
    const results = searchHelp(ctx, question);
    const note =
      results.length > 0 ? undefined : 'Nothing in the guide matches. Suggest Help › Ask for help.';
    return { label: `Looked in the guide for “${question.slice(0, 60)}”`, data: { question, results, note } };
  },
};
