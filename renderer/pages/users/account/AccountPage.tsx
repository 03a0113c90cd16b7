/*
 * Shows signed-in users their own account: the photo, and a card each for secrets, two-step
 * sign-in, biometrics and push. The page handles only the photo and passes a changed one to the
 * app. The other cards take no props from it.
 */
import { useEffect, useRef } from 'react';
import { useLocation } from 'react-router';

import { showAvatar, useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { Page } from '../../../features/page/index.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import { Stack } from '../../../kit/index.ts';
import { AvatarPicker } from '../AvatarPicker.tsx';
import { BiometricCard } from './BiometricCard.tsx';
import { PushCard } from './PushCard.tsx';
import { SecretsCard } from './SecretsCard.tsx';
import { TwoStepCard } from './TwoStepCard.tsx';
import './account.css';

export default function AccountPage() {
  const { t } = useT();
  const session = useApp((app) => app.session);
  const location = useLocation();
  // Wraps the picker, so that its button can be found from here.
  const photo = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // An address that ends in #photo puts the focus on the picker's first button. It runs again
    // whenever the location changes.
    if (location.hash === '#photo') photo.current?.querySelector('button')?.focus();
  }, [location]);
  // Comes after the hooks, since React needs them to run in the same order on each render, with or
  // without a session.
  if (!session) return null;

  return (
    <Page title={t('staff.account.title')} description={session.full_name}>
      <Stack className="account-cards">
        <SettingsCard title={t('staff.account.photo.title')} description={t('staff.account.photo.sub')}>
          <div ref={photo}>
            <AvatarPicker
              name={session.full_name}
              value={session.avatar_path ?? null}
              onChange={(stored) => showAvatar(session.id, stored)}
            />
          </div>
        </SettingsCard>
        <SecretsCard />
        <TwoStepCard />
        <BiometricCard />
        <PushCard />
      </Stack>
    </Page>
  );
}
