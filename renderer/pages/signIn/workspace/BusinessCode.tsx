/*
 * Lets staff into a business by its six-digit code and then signs them in, in one of two ways. If
 * the code is complete first, `open` opens the business and the card stays for the person. If
 * everything is filled in together, `openAndSignIn` opens it quietly, signs in and only then
 * enters. Once a workspace is there the code field goes away and `submit` uses the ordinary
 * sign-in.
 */
import { ArrowLeftRight, CircleUser } from 'lucide-react';
import { useState } from 'react';

import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { chooseLanguage, useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { errorCode, errorMessage } from '../../../core/refusals.ts';
import {
  enterWorkspace,
  forgetBusinessCode,
  openWorkspace,
  openWorkspaceQuietly,
  rememberedBusinessCode,
  useWorkspace,
} from '../../../core/workspace.ts';
import { tillSyncText } from '../../../features/sync/index.ts';
import { Notice } from '../../../kit/index.ts';
import { CardLink } from '../CardLink.tsx';
import { type Credentials, CredentialsCard } from '../CredentialsCard.tsx';
import { ClockLink, PadFoot, PadHeading } from '../Pad.tsx';
import { requestSignIn, signIn } from '../signIn.ts';
import { LeaveWorkspaceLink } from './LeaveWorkspaceLink.tsx';

/** Staff open the business by its code, then sign in as at a till. */
export function BusinessCode({ onUseAccount }: { onUseAccount: () => void }) {
  const { t } = useT();
  const { workspace } = useWorkspace();
  // While the list is missing, the card offers the PIN anyway; a list in which nobody has one
  // leaves only the password.
  const people = useApp((app) => app.users);
  // The function itself is passed, so the remembered code is read once, at the first render.
  const [code, setCode] = useState(rememberedBusinessCode);
  const [notice, setNotice] = useState<string>();
  // Stays set once a person was refused, so the sync hint does not vanish during the next attempt.
  const [personRefused, setPersonRefused] = useState(false);

  // Empties the field so that typing the same code again counts as a change; the card ignores
  // digits that stay the same. The remembered code is dropped only when the host does not know it,
  // so another failure does not cost the person their code.
  function codeRefused(failure: unknown) {
    setNotice(errorMessage(failure));
    setCode('');
    if (errorCode(failure) === 'workspace_unknown_org_code') forgetBusinessCode();
  }

  function open(typed: string) {
    setNotice(undefined);
    // As the second argument, `codeRefused` hears only about a failed opening, not about an error
    // in `chooseLanguage`.
    openWorkspace(typed).then(() => chooseLanguage(), codeRefused);
  }

  async function openAndSignIn(credentials: Credentials) {
    // `codeRefused` returns nothing, so a refused code leaves `opened` undefined and the method
    // ends quietly. The card then shows the notice and not a refusal of its own.
    const opened = await openWorkspaceQuietly(credentials.businessCode ?? code).catch(codeRefused);
    if (!opened) return;
    // A business that is not onboarded yet is entered without signing in. Otherwise a refused
    // person throws here, before `enterWorkspace`, and the code field stays for another try.
    if ((await call('app.bootstrap')).onboarded) await requestSignIn(credentials);
    chooseLanguage();
    enterWorkspace(opened);
  }

  async function submit(credentials: Credentials) {
    setNotice(undefined);
    try {
      await (workspace ? signIn(credentials) : openAndSignIn(credentials));
    } catch (failure) {
      if (errorCode(failure) === 'invalid_credentials') setPersonRefused(true);
      // Thrown on because the card shows the refusal and clears the PIN; here it is only noted for
      // the hint.
      throw failure;
    }
  }

  return (
    <div className="pad">
      <PadHeading title={workspace?.business_name || t('auth.workspace.title')} productMark={!workspace}>
        {workspace && <p>{t('auth.org.signed_in_code', { code: workspace.org_code })}</p>}
        <p>{t(workspace ? 'auth.org.who_lead' : 'auth.org.lead')}</p>
      </PadHeading>
      <CredentialsCard
        submit={submit}
        notice={notice}
        pinAvailable={people?.some((person) => person.has_pin) ?? true}
        businessCode={workspace ? undefined : { value: code, onChange: setCode, onComplete: open }}
        footer={
          workspace ? (
            <>
              <LeaveWorkspaceLink icon={ArrowLeftRight}>
                {t('auth.owner_needed.other_code')}
              </LeaveWorkspaceLink>
              <ClockLink />
            </>
          ) : (
            <CardLink icon={CircleUser} onClick={onUseAccount}>
              {t('auth.org.use_account')}
            </CardLink>
          )
        }
      />
      {workspace && personRefused && <SignInSyncHint />}
      <PadFoot />
    </div>
  );
}

/** A person who was added on a till is unknown here until that till has synced. */
function SignInSyncHint() {
  const translator = useT();
  const { t } = translator;
  const { data: summary } = useQuery('sync.devices', undefined, { live: false });
  // Nothing is shown until the summary has arrived, nor when it counts no tills, since there would
  // be none to wait for.
  if (!summary?.tills) return null;
  return (
    <div role="status">
      <Notice>
        <strong>{t('auth.sync_hint.title')}</strong>
        <p>
          {tillSyncText(translator, summary)} {t('auth.sync_hint.what_to_do')}
        </p>
      </Notice>
    </div>
  );
}
