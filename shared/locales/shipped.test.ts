/*
 * Checks that the shipped translations still fit the English messages they stand for. Each
 * catalogue in SHIPPED is loaded through its own loader, and each of its texts is parsed and
 * reduced to a sorted list of its placeholders, tags, plurals and selects. That list must equal
 * the one made from the English text with the same key. The check runs from translation to English
 * only, so an English key that a language lacks does not fail here.
 */
import { expect, test } from 'vitest';
import { englishCatalogue } from '../i18n/english.ts';
import { type MessageNode, parseMessage } from '../i18n/syntax.ts';
import { SHIPPED } from './shipped.ts';

/** What a translation must keep of the English text: everything but the words. */
function frame(text: string): string[] {
  // A set, because the same placeholder often stands in several branches of a plural or select.
  // Languages may repeat it a different number of times, so only its presence is compared, not how
  // often or in which branch it occurs.
  const found = new Set<string>();
  // Calls itself for nested nodes and adds to the one shared set, so a placeholder deep inside a
  // tag or a branch counts the same as one at the top level.
  const note = (nodes: readonly MessageNode[]) => {
    for (const node of nodes) {
      // Plain strings are the words that a translation is meant to change, and a pound sign is the
      // number inside a plural. Neither is recorded, so a branch that leaves out the number still
      // passes. Skipping strings first also lets the lines below read node.type.
      if (typeof node === 'string' || node.type === 'pound') continue;
      // Format and style are part of the entry, so {count, number} in English and a bare {count}
      // in a translation do not match, even though the name is the same.
      if (node.type === 'arg') found.add(`{${node.name}, ${node.format}, ${node.style}}`);
      if (node.type === 'tag') found.add(`<${node.name}>`);
      // The branch names are left out on purpose of the comparison: languages need different
      // plural categories, so one may have only other where English has one and other. Whether the
      // plural is ordinal must still agree.
      if (node.type === 'plural') found.add(`{${node.name}, plural, ${node.ordinal}}`);
      // Here the option names do count, since they are values the program passes in and not words.
      // They are joined in the order the message lists them, so a translation that renames, drops
      // or reorders options fails. For the options selling and other, the entry ends in "select,
      // selling,other".
      if (node.type === 'select') found.add(`{${node.name}, select, ${[...node.options.keys()]}}`);
      if (node.type === 'tag') note(node.children);
      // Every branch is walked, so a placeholder that occurs only in one rarely chosen option is
      // still required. forEach also passes an index and the array, which note ignores because it
      // takes one parameter.
      if (node.type === 'plural' || node.type === 'select') [...node.options.values()].forEach(note);
    }
  };
  note(parseMessage(text));
  // Sorted because the set keeps the order of first appearance, and that follows the word order of
  // the language. A translation that puts {device} before {name} must still equal the English.
  return [...found].sort();
}

// Spreading the map gives pairs of language code and loader, so each language becomes a test of
// its own, with the code filling the %s in the title. One broken catalogue therefore does not hide
// the results of the others.
test.each([...SHIPPED])('every text in %s says an English one with all its parts', async (_, load) => {
  const { messages } = await load();
  // With an empty catalogue the loop below would run no checks and the test would pass, so
  // emptiness has to fail by itself.
  expect(messages.size).toBeGreaterThan(0);
  for (const [key, text] of messages) {
    const english = englishCatalogue().get(key);
    // Catches a key that is misspelt or that English no longer has. The key is given as the
    // message in this and the next checks, so that a failure names the text at fault among many.
    expect(english, key).toBeDefined();
    expect(text.trim(), key).not.toBe('');
    // The fallback to an empty string only satisfies the type checker: an undefined English text
    // has already failed the test above.
    expect(frame(text), key).toEqual(frame(english ?? ''));
  }
});
