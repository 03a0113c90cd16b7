/*
 * Puts the sign-in screen together from the app store: a heading with the business's name and
 * type, the credentials card, the biometric buttons, the workspace line and the foot. `submit`
 * comes from the page and is passed through to the card. The heading, the clock link and the foot
 * are exported because the workspace screens build on them too.
 */
import { ArrowLeftRight, Clock } from 'lucide-react';
import type { ReactNode } from 'react';

import { businessTypeName } from '../../../shared/business/labels.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useWorkspace } from '../../core/workspace.ts';
import { OnForm, ThemeToggle, useAuthFrame } from '../../features/signIn/index.ts';
import { BrandMark, PoweredBy, useShortScreen, ZorvalineMark } from '../../kit/index.ts';
import { BiometricSignIn } from './BiometricSignIn.tsx';
import { CardLink } from './CardLink.tsx';
import { CredentialsCard, type CredentialsCardProps } from './CredentialsCard.tsx';
import { LeaveWorkspaceLink } from './workspace/LeaveWorkspaceLink.tsx';
import './signIn.css';

/** Everything that stands in the frame: whose till this is, the card, and what else can be done. */
export function Pad({ submit }: Pick<CredentialsCardProps, 'submit'>) {
  const translator = useT();
  // Without a list nobody counts as having a PIN, so the card falls back to the password.
  const people = useApp((app) => app.users) ?? [];
  // `||` passes over empty names as well as missing ones: the organization's name first, then the
  // one in the settings, then the product's.
  const name = useApp((app) => app.organization?.name || app.settings?.business_name) || 'Zorvaline';
  const type = useApp((app) => app.profile?.type);
  return (
    <div className="pad">
      <PadHeading title={name}>{type && <p>{businessTypeName(translator, type)}</p>}</PadHeading>
      <CredentialsCard
        submit={submit}
        people={people}
        pinAvailable={people.some((person) => person.has_pin)}
        footer={<ClockLink />}
      />
      <BiometricSignIn />
      <WorkspaceSwitch />
      <PadFoot />
    </div>
  );
}

type PadHeadingProps = {
  title: string;
  /** The program's own mark in place of the business's. */
  productMark?: boolean;
  /** The lines under the title. */
  children: ReactNode;
};

/**
 * Shared by the till's own screen and the two workspace screens. `productMark` is for the moment
 * when no business is open whose logo could be shown.
 */
export function PadHeading({ title, productMark, children }: PadHeadingProps) {
  const short = useShortScreen();
  // The corner follows the size: 56 is above 48 and gets a radius of 16, while 44 on a short
  // screen gets 13.
  const size = short ? 44 : 56;
  return (
    <header className="pad-heading" data-short={short || undefined}>
      <OnForm>
        {productMark ? (
          <ZorvalineMark size={size} label="Zorvaline" />
        ) : (
          <BrandMark placement="login" name={title} size={size} radius={size > 48 ? 16 : 13} />
        )}
      </OnForm>
      <div>
        <h1>{title}</h1>
        {children}
      </div>
    </header>
  );
}

export function ClockLink() {
  const { t } = useT();
  return (
    <CardLink icon={Clock} href="#/clock">
      {t('auth.login.clock')}
    </CardLink>
  );
}

export function PadFoot() {
  // The frame decides whether the vendor line is left out here; the theme switch stays either way.
  const { vendorOnMedia } = useAuthFrame();
  return (
    <footer className="pad-foot">
      <ThemeToggle />
      {!vendorOnMedia && <PoweredBy />}
    </footer>
  );
}

/** In the web copy: which business this browser is in. */
function WorkspaceSwitch() {
  const { t } = useT();
  const { workspace } = useWorkspace();
  if (!workspace) return null;
  // The line names the business, or the account's email when the name is empty. The code is added
  // only when there is one.
  const { business_name, email, org_code } = workspace;
  return (
    <p className="credentials-note">
      {t('auth.workspace.signed_in_to', { business: business_name || email || '' })}
      {org_code && ` · ${t('auth.org.signed_in_code', { code: org_code })}`}{' '}
      <LeaveWorkspaceLink icon={ArrowLeftRight}>{t('auth.workspace.switch')}</LeaveWorkspaceLink>
    </p>
  );
}
