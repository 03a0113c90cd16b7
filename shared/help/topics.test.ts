/*
 * Holds the help topics and the message catalogues together. The keys of the topics must match the
 * English catalogue, the labels quoted in the steps must exist in every shipped language, and the
 * choice of topics must follow the modules that are on.
 */
import { expect, test } from 'vitest';

import { englishCatalogue } from '../i18n/english.ts';
import { SHIPPED } from '../locales/shipped.ts';
import { HELP_TOPICS, topicsInUse, topicTexts } from './topics.ts';

const catalogue = englishCatalogue();

test('every topic has its texts, and no text is left without its topic', () => {
  const keys = HELP_TOPICS.flatMap((topic) => Object.values(topicTexts(topic, (key) => key)).flat());
  // The order counts too: the catalogue must list the topics as HELP_TOPICS does, each with title,
  // tags and then its steps.
  expect(keys).toEqual([...catalogue.keys()].filter((key) => key.startsWith('help.topic.')));
});

test('the guide names only pages, buttons and fields that the screens have, in every language', async () => {
  const steps = [...catalogue.keys()].filter((key) => /^help\.topic\..*\.step\./.test(key));
  // Several keys can share one English label. All are kept, and a translated step passes if it
  // contains the text of one of them.
  const keysOf = (label: string) => [...catalogue.keys()].filter((key) => catalogue.get(key) === label);
  const named = steps.flatMap(
    (step) =>
      catalogue
        .get(step)!
        .match(/(?<=“).+?(?=”)/g)
        ?.map((label) => ({ step, label, keys: keysOf(label) })) ?? [],
  );
  expect(named.filter(({ keys }) => keys.length === 0)).toEqual([]);
  for (const [language, load] of SHIPPED) {
    const { messages } = await load();
    const text = (key: string) => messages.get(key) ?? catalogue.get(key)!;
    const unnamed = named.filter(({ step, keys }) => !keys.some((key) => text(step).includes(text(key))));
    expect(unnamed, language).toEqual([]);
  }
});

test('work at the till is explained only where a trade brings some', () => {
  const listed = (...on: string[]) => topicsInUse((module) => on.includes(module)).map(({ id }) => id);
  expect(listed('pos')).not.toContain('till_trade_work');
  expect(listed('pos', 'restaurant')).toContain('till_trade_work');
  expect(listed('pos', 'restaurant')).not.toContain('till_deposits');
  expect(listed('pos', 'repair')).toContain('till_deposits');
});
