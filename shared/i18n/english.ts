import { EN } from '../locales/en/index.ts';
import type { MessageDescriptor, MessageParams } from './descriptor.ts';
import { type FormatContext, formatNodes, partsToText } from './format.ts';
import type { MessageArguments, MessageKey } from './keys.ts';
import { compile } from './syntax.ts';

/** One language's texts by key. */
export type MessageCatalogue = ReadonlyMap<string, string>;

const catalogue: MessageCatalogue = new Map(Object.entries(EN));
const context: FormatContext = { locale: 'en', numberLocale: 'en-u-nu-latn' };

/** The built-in English, in the order in which its keys are listed. The shop's own wording is never in it. */
export function englishCatalogue(): MessageCatalogue {
  return catalogue;
}

/** Whether a key made at run time stands in the English catalogue. */
export function isKnownKey(key: string): key is MessageKey {
  return catalogue.has(key);
}

/** The built-in English text of a catalogue key. */
export function english<Key extends MessageKey>(key: Key, ...params: MessageArguments<Key>): string;
export function english(key: string, params?: MessageParams): string {
  return englishOf(params === undefined ? { key } : { key, params });
}

/** A plain text unchanged, or the English text of a descriptor: the key itself when the catalogue lacks it. */
export function englishOf(message: string | MessageDescriptor): string {
  if (typeof message === 'string') return message;
  const text = catalogue.get(message.key) ?? message.key;
  return partsToText(formatNodes(compile(text), message.params ?? {}, context));
}
