/*
 * Renders the settings form for a business's name, main type, contact details and update channel.
 * Its starting values come from two places, the settings and the organization in the app store,
 * and saving splits them again: contact details go through their own call, the rest becomes a
 * settings patch. Before a save, the chosen type is checked for open work that would go out of
 * sight, which may lead to a question. The installed version sits inside the same card but is not
 * one of the form's values.
 */
import { Link } from 'react-router';
import type { BusinessType } from '../../../../shared/business/businessTypes.ts';
import { businessTypeName } from '../../../../shared/business/labels.ts';
import { BUSINESS_TYPE_LIST } from '../../../../shared/business/resolution.ts';
import { UPDATE_CHANNELS } from '../../../../shared/settings/device.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { Trans } from '../../../core/Trans.tsx';
import { SettingsCard, useSettings, useSettingsForm } from '../../../features/settings/index.ts';
import { type FieldBinding, FormGrid, SelectField, TextField } from '../../../kit/index.ts';
import { InstalledVersion } from './InstalledVersion.tsx';
import { useUnfinishedQuestion } from './useUnfinishedWork.ts';

/** The business's name, main type and contact, and how this computer is updated. */
export default function BusinessSettings() {
  const { t } = useT();
  const { business_name, business_type, update_channel } = useSettings();
  const unfinishedQuestion = useUnfinishedQuestion();
  const organization = useApp((app) => app.organization);
  // A missing organization or contact value becomes an empty string, so these inputs start with
  // text rather than undefined. An empty update channel starts as 'stable'.
  const form = useSettingsForm({
    initial: {
      business_name,
      business_type,
      update_channel: update_channel || 'stable',
      phone: organization?.phone ?? '',
      email: organization?.email ?? '',
      address: organization?.address ?? '',
      country: organization?.country ?? '',
    },
    // These four values belong to the organization and not to the settings, so they must stay out
    // of the patch below and travel through their own channel.
    saveOthers: ({ phone, email, address, country }) =>
      call('business.saveContact', { phone, email, address, country }),
    // Picks the settings fields by name, because the form's values also hold the contact details.
    patch: ({ business_name, business_type, update_channel }) => ({
      business_name,
      business_type,
      update_channel,
    }),
    // Only the type is passed on; it is laid over the current settings to see which modules would
    // drop out. The answer is false when nothing is open there, otherwise the title, message and
    // confirm label of the question.
    ask: ({ business_type }) => unfinishedQuestion({ business_type }),
  });
  return (
    <SettingsCard
      title={t('settings.business.title')}
      description={t('settings.business.description')}
      form={form}
    >
      <TextField
        {...form.field('business_name')}
        required
        maxLength={200}
        label={t('settings.business.name')}
      />
      <BusinessTypeField {...form.field('business_type')} />
      <FormGrid>
        <TextField
          {...form.field('phone')}
          type="tel"
          dir="ltr"
          maxLength={40}
          label={t('onboarding.business.phone')}
        />
        <TextField
          {...form.field('email')}
          inputMode="email"
          dir="ltr"
          maxLength={160}
          label={t('onboarding.business.email')}
        />
        <TextField {...form.field('address')} maxLength={500} label={t('onboarding.business.address')} />
        <TextField {...form.field('country')} maxLength={80} label={t('onboarding.business.country')} />
      </FormGrid>
      <SelectField
        {...form.field('update_channel')}
        label={t('settings.business.updates')}
        hint={t('settings.business.updates_hint')}
        options={UPDATE_CHANNELS.map((value) => ({ value, label: t(`settings.business.${value}`) }))}
      />
      <InstalledVersion />
      <p className="settings-note">
        <Trans k="settings.business.region_moved" components={{ link: <Link to="/settings/language" /> }} />
      </p>
    </SettingsCard>
  );
}

/**
 * The hint is looked up from the field's current value, so it describes the type just picked, even
 * before it is saved.
 */
function BusinessTypeField(field: FieldBinding<BusinessType>) {
  const translator = useT();
  return (
    <SelectField
      {...field}
      label={translator.t('settings.business.type')}
      hint={translator.tk(`business.profile.${field.value}.description`, undefined, '')}
      options={BUSINESS_TYPE_LIST.map(({ type }) => ({
        value: type,
        label: businessTypeName(translator, type),
      }))}
    />
  );
}
