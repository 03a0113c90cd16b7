import { Clock } from 'lucide-react';

import { businessTypeName } from '../../../shared/business/labels.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { hasEntrance } from '../../core/pages.ts';
import { OnForm, ThemeToggle, useAuthFrame } from '../../features/signIn/index.ts';
import { BrandMark, PoweredBy, useShortScreen } from '../../kit/index.ts';
import { BiometricSignIn } from './BiometricSignIn.tsx';
import { CardLink } from './CardLink.tsx';
import { CredentialsCard, type CredentialsCardProps } from './CredentialsCard.tsx';
import './signIn.css';

/** Everything that stands in the frame: whose till this is, the card, and what else can be done. */
export function Pad({ submit }: Pick<CredentialsCardProps, 'submit'>) {
  const { t } = useT();
  const people = useApp((app) => app.users) ?? [];
  const { vendorOnMedia } = useAuthFrame();
  return (
    <div className="pad">
      <PadHeading />
      <CredentialsCard
        submit={submit}
        people={people}
        pinAvailable={people.some((person) => person.has_pin)}
        footer={
          hasEntrance('timeClock') && (
            <CardLink icon={Clock} href="#/clock">
              {t('auth.login.clock')}
            </CardLink>
          )
        }
      />
      <BiometricSignIn />
      <footer className="pad-foot">
        <ThemeToggle />
        {!vendorOnMedia && <PoweredBy />}
      </footer>
    </div>
  );
}

function PadHeading() {
  const translator = useT();
  const short = useShortScreen();
  const name = useApp((app) => app.organization?.name || app.settings?.business_name) || 'Zorvaline';
  const type = useApp((app) => app.profile?.type);
  const size = short ? 44 : 56;
  return (
    <header className="pad-heading" data-short={short || undefined}>
      <OnForm>
        <BrandMark placement="login" name={name} size={size} radius={size > 48 ? 16 : 13} />
      </OnForm>
      <div>
        <h1>{name}</h1>
        {type && <p>{businessTypeName(translator, type)}</p>}
      </div>
    </header>
  );
}
