import type { MessageArguments, MessageKey } from './keys.ts';

/** A catalogue key with its parameters: what services raise and return in place of translated text. */
export type MessageDescriptor = { key: string; params?: MessageParams };

export type MessageValue = string | number | boolean | Date | null | undefined;
export type MessageParams = Readonly<Record<string, MessageValue>>;

export function msg<Key extends MessageKey>(key: Key, ...params: MessageArguments<Key>): MessageDescriptor;
export function msg(key: string, params?: MessageParams): MessageDescriptor {
  return params === undefined ? { key } : { key, params };
}
