import type { BusinessTerm } from '../../shared/business/profiles/profile.ts';
import type { MessageArguments, MessageKey } from '../../shared/i18n/keys.ts';
import { useApp } from './app.ts';
import { useT } from './language.ts';

/** The trade's own word, such as "Medicine" or "Client"; null where it uses the ordinary one. */
export function useTradeTerm(
  term: Extract<BusinessTerm, 'product' | 'products' | 'customer' | 'customers' | 'sales'>,
): string | null {
  const translator = useT();
  const word = useApp((app) => app.term(term, term));
  const termT = useApp((app) => app.termT);
  return word.toLowerCase() === term ? null : termT(translator, term, word);
}

type HasTermTwin<Twin = Extract<MessageKey, `${string}_term`>> = Twin extends `${infer Key}_term`
  ? Extract<MessageKey, Key>
  : never;

/** `t` for texts about a customer: where the trade has its own word, their twin `key_term` says it with that word. */
export function useCustomerT() {
  const translator = useT();
  const term = useTradeTerm('customer')?.toLowerCase();
  return <Key extends HasTermTwin>(key: Key, ...params: MessageArguments<Key>): string =>
    term ? translator.tk(`${key}_term`, { ...params[0], term }) : translator.t(key, ...params);
}
