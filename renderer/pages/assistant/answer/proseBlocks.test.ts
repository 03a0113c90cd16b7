/*
 * Pins down how answer text is cut into blocks and bold runs, mostly by cases that look like
 * markdown but must stay plain.
 */
import { expect, test } from 'vitest';

import { boldRuns, proseBlocks } from './proseBlocks.ts';

const paragraph = (text: string) => ({ kind: 'paragraph', text });

// A list needs its mark on every line. The last case has a space between two line breaks: that
// does not part the paragraphs, but the blank line is dropped.
test.each([
  ['- one\r\n• two', [{ kind: 'ul', items: ['one', 'two'] }]],
  ['- one\ntwo', [paragraph('- one\ntwo')]],
  ['**Tea** sells', [paragraph('**Tea** sells')]],
  ['3) one\n1. two', [{ kind: 'ol', items: ['one', 'two'] }]],
  ['## Week\nup\ndown', [{ kind: 'heading', text: 'Week' }, paragraph('up\ndown')]],
  ['#Week\n\n##### Week\n\n # Week', [paragraph('#Week'), paragraph('##### Week'), paragraph(' # Week')]],
  ['one\n \ntwo\n\n\n\nthree\n\n', [paragraph('one\ntwo'), paragraph('three')]],
])('%j is read into its blocks', (text, blocks) => {
  expect(proseBlocks(text)).toEqual(blocks);
});

// The result begins with a plain run, so "5%" sits at place 1, as `Prose` expects.
test('only a run between double asterisks is bold', () => {
  expect(boldRuns('up **5%** on 2*3*4 and **a*b**')).toEqual(['up ', '5%', ' on 2*3*4 and **a*b**']);
});
