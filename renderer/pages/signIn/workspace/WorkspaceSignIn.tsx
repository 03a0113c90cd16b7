import { useEffect, useState } from 'react';

import { detectLanguage } from '../../../../shared/i18n/languages.ts';
import { chooseLanguage } from '../../../core/language.ts';
import { preferredLanguages } from '../../../core/region.ts';
import { takeOwnerAsk, useWorkspace } from '../../../core/workspace.ts';
import { AuthScreen } from '../../../features/signIn/index.ts';
import { dismissSplash } from '../../../splash/splash.ts';
import { AccountSignIn, type HandoffNotice } from './AccountSignIn.tsx';
import { BusinessCode } from './BusinessCode.tsx';

/** The web copy's sign-in: staff with the business code, or the owner with their account. */
export default function WorkspaceSignIn() {
  const [handoff] = useState(takeHandoffNotice);
  const [byAccount, setByAccount] = useState(() => takeOwnerAsk() || handoff !== null);
  const isOpen = useWorkspace().workspace !== null;
  useEffect(() => {
    dismissSplash();
    // Until a business is open, only the browser can say which language to use.
    chooseLanguage(isOpen && !byAccount ? undefined : detectLanguage(preferredLanguages()));
  }, [isOpen, byAccount]);

  return (
    <AuthScreen screen="workspace" motif={null}>
      {byAccount ? (
        <AccountSignIn handoff={handoff} onUseCode={() => setByAccount(false)} />
      ) : (
        <BusinessCode onUseAccount={() => setByAccount(true)} />
      )}
    </AuthScreen>
  );
}

/** The web host leaves this in the address when a sign-in link failed. It is removed, so that it shows once. */
function takeHandoffNotice(): HandoffNotice | null {
  const address = new URL(location.href);
  const reason = address.searchParams.get('handoff');
  if (reason !== 'expired' && reason !== 'failed') return null;
  address.searchParams.delete('handoff');
  history.replaceState(history.state, '', address);
  return reason;
}
