/*
 * Offers the ways on when a business is open but not ready here yet: use the owner's account, join
 * from the tills, or leave for another code. The two buttons give way to the joining form once
 * joining is true. The owner's way records an ask before signing out, whereas the link at the
 * bottom signs out without one.
 */
import { useState } from 'react';

import { useT } from '../../../core/language.ts';
import { askForOwner, signOutOfWorkspace, useWorkspace } from '../../../core/workspace.ts';
import { JoinBusiness, useJoinWaiting } from '../../../features/existingBusiness/index.ts';
import { AuthScreen } from '../../../features/signIn/index.ts';
import { Button, Card, Stack, useAttempt } from '../../../kit/index.ts';
import { PadHeading } from '../Pad.tsx';
import { LeaveWorkspaceLink } from './LeaveWorkspaceLink.tsx';

/** Staff opened a business by its code, but its records have not reached the web copy yet. */
export default function OwnerSetupNeeded() {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const { org_code = '', business_name = '' } = useWorkspace().workspace ?? {};
  const waiting = useJoinWaiting();
  const [joining, setJoining] = useState(false);
  // Opens the form by itself when a join is already waiting. Setting state during render works
  // here because the !joining test stops it after one pass; without it React would render again
  // and again.
  if (waiting && !joining) setJoining(true);

  // The ask must come before the sign-out, so that WorkspaceSignIn finds it when it mounts and
  // starts with the account instead of the code.
  function switchToOwner() {
    askForOwner();
    return signOutOfWorkspace();
  }

  return (
    <AuthScreen screen="workspace" motif={null}>
      <div className="pad">
        <PadHeading title={t('auth.owner_needed.title', { business: business_name })} productMark>
          <p>{t('auth.owner_needed.lead')}</p>
        </PadHeading>
        <Card className="credentials">
          {joining ? (
            <JoinBusiness
              initialCode={org_code}
              lockedCode={org_code !== ''}
              onBack={() => setJoining(false)}
            />
          ) : (
            <Stack>
              <Button
                type="button"
                variant="primary"
                size="lg"
                block
                loading={busy}
                onClick={() => attempt(switchToOwner, { failed: t('common.toast.did_not_work') })}
              >
                {t('auth.org.use_account')}
              </Button>
              <Button type="button" size="lg" block onClick={() => setJoining(true)}>
                {t('onboarding.join.from_tills')}
              </Button>
            </Stack>
          )}
        </Card>
        <LeaveWorkspaceLink>{t('auth.owner_needed.other_code')}</LeaveWorkspaceLink>
      </div>
    </AuthScreen>
  );
}
