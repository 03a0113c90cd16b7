/*
 * Decides what a fresh installation opens with: the set-up wizard, or a screen for joining or
 * restoring a business that already exists. Two queries look for signs of such a business, and a
 * spinner shows until both have answered. Finding one takes precedence over everything else;
 * otherwise the user can move between the wizard and the joining screen.
 */
import { Building2 } from 'lucide-react';
import { useEffect, useState } from 'react';

import { detectLanguage } from '../../../shared/i18n/languages.ts';
import { chooseLanguage, useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { preferredLanguages } from '../../core/region.ts';
import { useWorkspace } from '../../core/workspace.ts';
import { BringInBusiness, JoinBusiness, useJoinWaiting } from '../../features/existingBusiness/index.ts';
import { lanAvailable } from '../../features/link/index.ts';
import { Card, Icon, Segmented, Spinner } from '../../kit/index.ts';
import { BackupOffer } from './BackupOffer.tsx';
import { LinkOffer } from './LinkOffer.tsx';
import OnboardingPage from './OnboardingPage.tsx';
import './onboarding.css';

/** What a new installation shows: the wizard, unless its business already trades on other computers. */
export default function Onboarding() {
  const { t } = useT();
  // Detected once and kept, so the language step can go on marking it after the user has picked
  // another.
  const [detected] = useState(() => detectLanguage(preferredLanguages()));
  useEffect(() => chooseLanguage(detected), [detected]);
  const devices = useQuery('sync.devices', undefined, { live: false });
  const online = useQuery('onboarding.cloudBackups', {}, { live: false });
  const waiting = useJoinWaiting();
  // Stays set when the waiting ends, so that a refusal is seen.
  const [bringingIn, setBringingIn] = useState(false);
  // Set during render, which React allows for a component's own state. The test on `bringingIn` is
  // what stops it from repeating without end.
  if (waiting && !bringingIn) setBringingIn(true);

  // Counts only tills that have synced: of 3 tills with 1 never synced, 2 remain. Without data the
  // count is 0.
  const tills = devices.data ? devices.data.tills - devices.data.never_synced : 0;
  const existing = tills > 0 || Boolean(online.data?.backups.length);
  // Skipped once the user is bringing a business in, so that a query still loading does not take
  // that screen away.
  if (!bringingIn && (devices.loading || online.loading)) {
    return (
      <main className="setup-existing">
        <Spinner label={t('onboarding.bring_in.looking')} />
      </main>
    );
  }
  if (existing) return <ExistingBusiness tills={tills} />;
  // The count of 0 is not shown, because the line that uses it appears only without `onBack`.
  if (bringingIn) return <ExistingBusiness tills={0} onBack={() => setBringingIn(false)} />;
  return <OnboardingPage detected={detected} onBringIn={() => setBringingIn(true)} />;
}

/** `onBack` is given where the person chose this screen, and no business was found. */
function ExistingBusiness({ tills, onBack }: { tills: number; onBack?: () => void }) {
  const { t } = useT();
  // While a join is waiting, the switch and the other offers are hidden and the join form is shown
  // whatever `way` says, so the user cannot wander off halfway.
  const waiting = useJoinWaiting();
  // A code the workspace already has is filled in and locked; with none, the field starts empty
  // and open.
  const code = useWorkspace().workspace?.org_code ?? '';
  const [way, setWay] = useState<'join' | 'restore'>('join');
  // Used for both cancelling and joining from the restore form, as either leads back to the join
  // form.
  const toJoin = () => setWay('join');
  return (
    <main className="setup-existing">
      <Card>
        <header>
          <Icon icon={Building2} size={28} />
          <h1>{t(onBack ? 'onboarding.bring_in.title' : 'onboarding.existing.title')}</h1>
          {!onBack && <p>{t('onboarding.existing.lead', { count: tills })}</p>}
        </header>
        {!waiting && (
          <Segmented
            aria-label={t('onboarding.bring_in.title')}
            options={[
              { value: 'join', label: t('onboarding.join.title') },
              { value: 'restore', label: t('onboarding.bring_in.with_key') },
            ]}
            value={way}
            onChange={setWay}
          />
        )}
        {waiting || way === 'join' ? (
          <JoinBusiness initialCode={code} lockedCode={code !== ''} onBack={onBack} />
        ) : (
          <BringInBusiness onCancel={toJoin} onJoin={toJoin} />
        )}
        {!waiting && !onBack && lanAvailable() && <BackupOffer />}
        {!waiting && !onBack && lanAvailable() && <LinkOffer />}
      </Card>
    </main>
  );
}
