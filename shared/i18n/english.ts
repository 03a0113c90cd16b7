import type { MessageDescriptor, MessageParams } from './descriptor.ts';

/** The English text of a catalogue key, or the key itself when the catalogue lacks it. */
export function english(key: string, _params?: MessageParams): string {
  return key;
}

/** A plain text unchanged, or the English text of a descriptor. */
export function englishOf(message: string | MessageDescriptor): string {
  return typeof message === 'string' ? message : english(message.key, message.params);
}
