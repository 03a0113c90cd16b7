import type { BusinessTerm } from '../../shared/business/profiles/profile.ts';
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
