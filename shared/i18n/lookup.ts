import type { MessageParams } from './descriptor.ts';

/** The part of a translator that looks up keys made at run time, with the English to show where none is found. */
export type TextLookup = {
  tk(key: string, params: MessageParams | undefined, fallback: string): string;
};
