/*
 * Edits the logos, the places where they appear, and the colours of the business in one form
 * spread over several cards. LogoChooser, the toggles and ColourFields bind to that form, and
 * their values are stored together on save. The sign-in design belongs to the same branding
 * settings but is kept out of the form, and a button leads to its own page. Resetting is the
 * exception: it writes straight to the settings and includes that design.
 */
import { RotateCcw } from 'lucide-react';
import { useNavigate } from 'react-router';

import { DEFAULT_BRANDING_SETTINGS } from '../../../../shared/settings/branding.ts';
import { useT } from '../../../core/language.ts';
import {
  SettingsCard,
  SettingsForm,
  saveSettings,
  useSettings,
  useSettingsForm,
} from '../../../features/settings/index.ts';
import { ThemeToggle } from '../../../features/signIn/index.ts';
import { Button, FormGrid, SaveButton, ToggleField, useAttempt } from '../../../kit/index.ts';
import { blankSignIn } from '../signIn/signInForm.ts';
import { type BrandingValues, ColourFields } from './ColourFields.tsx';
import { LogoChooser } from './LogoChooser.tsx';
import './look.css';

/**
 * Each name serves as a form field and as a translation key, so an entry must exist as both.
 */
const LOGO_PLACES = ['show_on_login', 'show_on_header', 'show_on_receipt', 'show_on_reports'] as const;

/** The business's logos and colours. */
export default function BrandingSettings() {
  const { t } = useT();
  const navigate = useNavigate();
  // With sign_in taken out, a save from this form carries no copy of the design, and so can't
  // overwrite what was changed on the sign-in page.
  const { sign_in: _design, ...stored } = useSettings().branding;
  const messages = { done: t('settings.branding.toast.saved'), failed: t('common.toast.could_not_save') };
  const form = useSettingsForm<BrandingValues>({
    initial: stored,
    patch: (branding) => ({ branding }),
    ...messages,
  });
  const resetting = useAttempt();

  // Does two things that a save needs both of: it fills the form, so that the fields show the
  // defaults straight away, and it stores them without waiting for the save button.
  function resetToDefaults() {
    const { sign_in: _defaultDesign, ...defaults } = DEFAULT_BRANDING_SETTINGS;
    form.set(defaults);
    // The form has no sign_in, so the blank design is added here by hand; without it a reset would
    // leave the old design in place. The result is not awaited, since attempt is given the
    // messages for both outcomes.
    void resetting.attempt(
      () => saveSettings({ branding: { ...defaults, sign_in: blankSignIn() } }),
      messages,
    );
  }

  // A reset saves outside the form, so the form's own busy flag doesn't cover it. Joining the two
  // makes the save controls count as busy during either. ColourFields needs just values and
  // setters, and gets the plain form.
  const controls = { ...form, busy: form.busy || resetting.busy };
  return (
    <SettingsForm form={controls}>
      <SettingsCard
        title={t('settings.branding.logo_title')}
        description={t('settings.branding.logo_description')}
        action={
          <SaveButton form={controls} disabled={!form.changed}>
            {t('common.actions.save_changes')}
          </SaveButton>
        }
      >
        <FormGrid>
          <LogoChooser
            {...form.field('logo_path')}
            label={t('settings.branding.logo')}
            hint={t('settings.branding.logo_hint')}
          />
          <LogoChooser
            {...form.field('logo_dark_path')}
            dark
            label={t('settings.branding.logo_dark')}
            hint={t('settings.branding.logo_dark_hint')}
          />
        </FormGrid>
      </SettingsCard>
      <SettingsCard
        title={t('settings.branding.where_title')}
        description={t('settings.branding.where_description')}
      >
        <FormGrid>
          {LOGO_PLACES.map((place) => (
            <ToggleField
              key={place}
              {...form.field(place)}
              label={t(`settings.branding.${place}`)}
              hint={place === 'show_on_receipt' && t('settings.branding.show_on_receipt_hint')}
            />
          ))}
        </FormGrid>
      </SettingsCard>
      <SettingsCard
        title={t('settings.branding.theme_title')}
        description={t('settings.branding.theme_description')}
        action={<ThemeToggle />}
      />
      <SettingsCard
        title={t('settings.branding.sign_in_title')}
        description={t('settings.branding.sign_in_moved')}
        action={
          <Button type="button" size="sm" onClick={() => navigate('/settings/sign-in')}>
            {t('settings.branding.sign_in_open')}
          </Button>
        }
      />
      <SettingsCard
        title={t('settings.branding.colours_title')}
        description={t('settings.branding.colours_description')}
        form={controls}
        footer={
          <Button type="button" icon={RotateCcw} className="settings-aside" onClick={resetToDefaults}>
            {t('settings.branding.reset')}
          </Button>
        }
      >
        <ColourFields form={form} />
      </SettingsCard>
    </SettingsForm>
  );
}
