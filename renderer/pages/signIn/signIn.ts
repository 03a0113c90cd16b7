/*
 * Turns credentials into the matching sign-in call. `requestSignIn` only asks; `signIn` also puts
 * the answer into the app store.
 */
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { chooseLanguage } from '../../core/language.ts';
import type { Credentials } from './CredentialsCard.tsx';

export function requestSignIn(credentials: Credentials) {
  const { method, username } = credentials;
  if (method === 'pin') return call('auth.loginPin', { username, pin: credentials.pin });
  const { password, code } = credentials;
  return call('auth.loginPassword', { username, password, ...(code && { code }) });
}

export async function signIn(credentials: Credentials): Promise<void> {
  // A refusal leaves from here, before the language or the store is touched, and the card shows
  // it.
  const business = await requestSignIn(credentials);
  // A language picked on this screen was for reading this screen.
  chooseLanguage();
  useApp.getState().applyBootstrap(business);
}
