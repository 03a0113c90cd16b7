import type { EN } from '../locales/en/index.ts';
import type { MessageParams, MessageValue } from './descriptor.ts';

/** Every key of the English catalogue. */
export type MessageKey = keyof typeof EN;

type White = ' ' | '\n' | '\t';
type TrimStart<S extends string> = S extends `${White}${infer Rest}` ? TrimStart<Rest> : S;
type TrimEnd<S extends string> = S extends `${infer Rest}${White}` ? TrimEnd<Rest> : S;

// The parameters that a text names, read by the type checker as the message parser reads them: text until a
// brace opens an argument, and the branches of a choice as text again. Quoted braces are not understood here,
// and the English catalogue has none.
type NamesInText<Text extends string, Found = never> = Text extends `${infer Before}{${infer After}`
  ? Before extends `${string}}${string}`
    ? Text extends `${string}}${infer Rest}`
      ? NamesInOptions<TrimStart<Rest>, Found>
      : never
    : NamesInArgument<After, Found>
  : Found;

type NamesInArgument<Text extends string, Found> = Text extends `${infer Head}}${infer Rest}`
  ? Head extends `${infer Name},${infer Kind},${string}`
    ? TrimStart<TrimEnd<Kind>> extends 'plural' | 'selectordinal' | 'select'
      ? Text extends `${Name},${Kind},${infer Options}`
        ? NamesInOptions<TrimStart<Options>, Found | TrimStart<TrimEnd<Name>>>
        : never
      : NamesInText<Rest, Found | TrimStart<TrimEnd<Name>>>
    : NamesInText<
        Rest,
        Found | (Head extends `${infer Name},${string}` ? TrimStart<TrimEnd<Name>> : TrimStart<TrimEnd<Head>>)
      >
  : Found;

type NamesInOptions<Text extends string, Found> = Text extends `}${infer Rest}`
  ? NamesInText<Rest, Found>
  : Text extends `${string}{${infer Branch}`
    ? NamesInText<Branch, Found>
    : Found;

/** The names of the parameters that an English text uses. */
export type MessageNames<Text extends string> = NamesInText<Text>;

/**
 * What follows a key in `msg`, `t` and `english`: the parameters that its text names, and nothing for a text
 * without any. A key known only as "some key of the catalogue" takes whatever it is given.
 */
export type MessageArguments<Key extends MessageKey> = MessageKey extends Key
  ? [params?: MessageParams]
  : [MessageNames<(typeof EN)[Key]>] extends [never]
    ? [params?: Readonly<Record<string, never>>]
    : [params: Readonly<Record<MessageNames<(typeof EN)[Key]>, MessageValue>>];
