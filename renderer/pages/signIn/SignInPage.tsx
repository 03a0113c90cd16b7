import { useEffect } from 'react';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { chooseLanguage } from '../../core/language.ts';
import { AuthScreen } from '../../features/signIn/index.ts';
import type { Credentials } from './CredentialsCard.tsx';
import { Pad } from './Pad.tsx';

/** What a till shows while nobody is signed in. */
export default function SignInPage() {
  // The start-up bench reads this mark.
  useEffect(() => void performance.mark('sign-in-ready'), []);
  return (
    <AuthScreen screen="login">
      <Pad submit={signIn} />
    </AuthScreen>
  );
}

async function signIn(credentials: Credentials): Promise<void> {
  const { method, username } = credentials;
  const business =
    method === 'pin'
      ? await call('auth.loginPin', { username, pin: credentials.pin })
      : await call('auth.loginPassword', {
          username,
          password: credentials.password,
          ...(credentials.code && { code: credentials.code }),
        });
  // A language picked on this screen was for reading this screen.
  chooseLanguage();
  useApp.getState().applyBootstrap(business);
}
