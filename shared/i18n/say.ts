import { roundTo } from '../rounding.ts';
import type { MessageDescriptor } from './descriptor.ts';
import { englishOf } from './english.ts';
import type { Translator } from './translator.ts';

/** What a shared rule returned, in the reader's language; in English where there is no reader. A plain text stays. */
export function say(message: string | MessageDescriptor, t?: Translator): string {
  return t && typeof message !== 'string'
    ? t.tk(message.key, message.params, message.key)
    : englishOf(message);
}

/** The size of a file as people say it: 1,000 KB, 1.5 MB. */
export function describeSizeIn(t: Translator, kb: number): string {
  if (kb < 1024) return t.t('business.size.kb', { size: t.number(kb) });
  return t.t('business.size.mb', { size: t.number(roundTo(kb / 1024, 1)) });
}
