/*
 * Edits the design of the sign-in screens as one form and draws the result next to it. The saved
 * design is filled out to a complete set of values, the cards change those values through the
 * shared form, and the preview is worked out again from them at each render. Saving sends the
 * values back under branding.sign_in.
 */
import { RotateCcw } from 'lucide-react';

import { isSafeLink, resolveSignIn } from '../../../../shared/signIn/design.ts';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import {
  SettingsCard,
  SettingsForm,
  useSettings,
  useSettingsForm,
} from '../../../features/settings/index.ts';
import { Button, Row, Stack } from '../../../kit/index.ts';
import { BackgroundCard } from './BackgroundCard.tsx';
import { LayoutCard, PlacementCard } from './LayoutCards.tsx';
import { SignInPreview } from './SignInPreview.tsx';
import { blankSignIn, signInValues } from './signInForm.ts';
import { FooterCard, WordsCard } from './WordsCards.tsx';
import './signInSettings.css';

/** The design of the screens that people see before they sign in, beside a live preview. */
export default function SignInScreenSettings() {
  const { t } = useT();
  // The supplier's layout counts when the design in the app state comes from the platform.
  // Otherwise, or with no design at all, it is 'centred'.
  const supplierLayout = useApp(({ sign_in }) =>
    sign_in?.source === 'platform' ? sign_in.layout : 'centred',
  );
  const form = useSettingsForm({
    initial: signInValues(useSettings().branding.sign_in),
    // An empty list passes, because every() is true for it. One link that fails isSafeLink puts
    // the message on the whole links field.
    check: ({ links }) => ({ links: !links.every(isSafeLink) && t('settings.sign_in.link_incomplete') }),
    patch: (sign_in) => ({ branding: { sign_in } }),
  });
  const { values } = form;
  // 'platform' is a choice to follow the supplier and cannot be drawn itself, so it is replaced
  // here by a real layout.
  const layout = values.layout === 'platform' ? supplierLayout : values.layout;
  // The layout comes last in the spread so that it replaces whatever layout resolveSignIn gives.
  const design = { ...resolveSignIn({ sign_in: values }), layout };

  return (
    <SettingsForm form={form}>
      <div className="sign-in-settings">
        <Stack gap="l">
          <LayoutCard form={form} layout={layout} />
          <BackgroundCard form={form} media={values.media ?? design.media} />
          <PlacementCard form={form} layout={layout} />
          <WordsCard form={form} />
          <FooterCard form={form} />
          <Row>
            <Button type="button" icon={RotateCcw} onClick={() => form.set(blankSignIn())}>
              {t('settings.sign_in.reset')}
            </Button>
          </Row>
        </Stack>
        <SettingsCard
          title={t('settings.sign_in.preview')}
          description={t('settings.sign_in.preview_hint')}
          form={form}
        >
          <SignInPreview design={design} />
        </SettingsCard>
      </div>
    </SettingsForm>
  );
}
