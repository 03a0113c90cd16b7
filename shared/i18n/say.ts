import type { MessageDescriptor } from './descriptor.ts';
import { englishOf } from './english.ts';
import type { TextLookup } from './lookup.ts';

/** What a shared rule returned, in the reader's language; in English where there is no reader. */
export function say(message: MessageDescriptor, t?: TextLookup): string {
  return t ? t.tk(message.key, message.params, message.key) : englishOf(message);
}
