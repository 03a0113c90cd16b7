/*
 * Builds translation keys for trade terms, business type names and order types, and looks them up
 * through the translator, handing over the plain word along with the key.
 */
import type { Translator } from '../i18n/translator.ts';
import { wordKey } from '../i18n/wordKey.ts';
import { getProfile } from './resolution.ts';

export function termKey(term: string, word: string): string {
  return `business.term.${term}.${wordKey(word)}`;
}

/** A trade's own word for a thing, in the reader's language. */
export function termIn(t: Translator, term: string, word: string): string {
  return t.tk(termKey(term, word), undefined, word);
}

export function businessTypeName(t: Translator, type: string): string {
  // Key and label both come from this one profile, not from the type passed in, so they can't
  // disagree.
  const profile = getProfile(type);
  return t.tk(`business.profile.${profile.type}.label`, undefined, profile.label);
}

export function orderTypeKey(orderType: string): string {
  return `pos.order_type.${wordKey(orderType)}`;
}

export function orderTypeLabel(t: Translator, orderType: string): string {
  return t.tk(orderTypeKey(orderType), undefined, orderType);
}
