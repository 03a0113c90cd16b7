import { expect, test } from 'vitest';

import { englishCatalogue, englishOf } from '../i18n/english.ts';
import { HELP_TOPICS, topicTexts } from './topics.ts';

const catalogue = englishCatalogue();

test('every topic has its texts, and no text is left without its topic', () => {
  const keys = HELP_TOPICS.flatMap((topic) => Object.values(topicTexts(topic, (key) => key)).flat());
  expect(keys).toEqual([...catalogue.keys()].filter((key) => key.startsWith('help.topic.')));
});

test('the guide names only pages, buttons and fields that the screens have', () => {
  const labels = new Set(catalogue.values());
  const steps = HELP_TOPICS.flatMap((topic) => topicTexts(topic, (key) => englishOf({ key })).steps).join(
    '\n',
  );
  const named = steps.match(/(?<=“).+?(?=”)/g)!;
  expect(named.filter((label) => !labels.has(label))).toEqual([]);
});
