import { useEffect } from 'react';
import { AuthScreen } from '../../features/signIn/index.ts';
import { Pad } from './Pad.tsx';
import { signIn } from './signIn.ts';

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
