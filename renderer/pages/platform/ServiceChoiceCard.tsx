/*
 * Lets the owner choose between the platform and servers of their own for syncing, backups and
 * e-mail. One form holds the choice: the mode decides whether the three services are shown, and
 * each service shows its extra fields while it is set to own. An address can be tested before it
 * is saved, but a test is not required. A save sends the choice to the main process and passes the
 * status that comes back to `onChanged`.
 */
import { type ReactNode, useState } from 'react';
import { Link } from 'react-router';

import type { PlatformStatus, ServiceEndpoints } from '../../../main/services/cloud/records.ts';
import { isAllowedServiceUrl } from '../../../shared/cloud/serviceUrl.ts';
import { call } from '../../core/calls.ts';
import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { errorMessage, storedText } from '../../core/refusals.ts';
import { Trans } from '../../core/Trans.tsx';
import { SettingsCard } from '../../features/settings/index.ts';
import {
  Button,
  Field,
  type FieldBinding,
  Form,
  Input,
  SaveButton,
  Segmented,
  useForm,
} from '../../kit/index.ts';

const PROVIDERS = ['platform', 'own'] as const;

/**
 * Null is no problem, since an empty field is kept as null. An empty address can therefore be
 * saved.
 */
const hasProblem = (url: string | null) => url !== null && !isAllowedServiceUrl(url);

type ServiceChoiceCardProps = { endpoints: ServiceEndpoints; onChanged: (status: PlatformStatus) => void };

export function ServiceChoiceCard({ endpoints: { choice, choiceFrom }, onChanged }: ServiceChoiceCardProps) {
  const { t } = useT();
  // The date and the source describe the stored choice and are not part of it, so they stay out of
  // the form and out of what a save sends.
  const { updated_at, source, ...initial } = choice;
  const form = useForm({
    initial,
    // A mistyped address in a field that is now hidden must not stop the save.
    save: ({ sync_url, backup_url, ...rest }) =>
      call('platform.saveChoice', {
        ...rest,
        sync_url: hasProblem(sync_url) ? null : sync_url,
        backup_url: hasProblem(backup_url) ? null : backup_url,
      }),
    done: t('settings.platform.toast.saved'),
    failed: t('common.toast.could_not_save'),
    onSaved: onChanged,
  });
  const { mode, sync, sync_url, backups, backup_url } = form.values;
  // Only a field that is on the screen may block the button. With `sync` on platform, a typing
  // error in the sync address leaves the form valid, and the save turns that address into null.
  const invalid =
    mode === 'own' &&
    ((sync === 'own' && hasProblem(sync_url)) || (backups === 'own' && hasProblem(backup_url)));
  const from = t(`settings.platform.choice_from.${choiceFrom}`);

  return (
    <SettingsCard
      title={t('settings.platform.who_title')}
      description={
        updated_at
          ? t('settings.platform.who_description_dated', { from, when: dateTime(updated_at) })
          : t('settings.platform.who_description', { from })
      }
      footer={
        <SaveButton form={form} disabled={invalid}>
          {t('settings.platform.save')}
        </SaveButton>
      }
    >
      <Form form={form} canSave={!invalid} className="platform-choices">
        <Segmented
          aria-label={t('settings.platform.who_title')}
          options={PROVIDERS.map((value) => ({ value, label: t(`settings.platform.mode.${value}`) }))}
          value={mode}
          onChange={(next) => form.set({ mode: next })}
        />
        {mode === 'own' && (
          <>
            <ServiceChoice {...form.field('sync')} service="sync">
              <UrlWithTest
                {...form.field('sync_url')}
                label={t('settings.platform.sync_url')}
                hint={t('settings.platform.sync_url_hint')}
              />
            </ServiceChoice>
            <ServiceChoice {...form.field('backups')} service="backups">
              <UrlWithTest
                {...form.field('backup_url')}
                label={t('settings.platform.backup_url')}
                hint={t('settings.platform.backup_url_hint')}
              />
            </ServiceChoice>
            <ServiceChoice {...form.field('email')} service="email">
              <p className="settings-note">
                <Trans
                  k="settings.platform.email_explain"
                  components={{ link: <Link to="/settings/notifications" /> }}
                />
              </p>
            </ServiceChoice>
          </>
        )}
        <p className="settings-note">
          {t(mode === 'own' ? 'settings.platform.updates_note' : 'settings.platform.platform_explain')}
        </p>
      </Form>
    </SettingsCard>
  );
}

/**
 * The binding comes from `form.field`, so the value is one of the two providers and a change goes
 * straight into the form.
 */
type ServiceChoiceProps = FieldBinding<(typeof PROVIDERS)[number]> & {
  service: 'sync' | 'backups' | 'email';
  /** Shown while the business's own is chosen. */
  children: ReactNode;
};

/**
 * Hiding the children does not clear them: their values live in the form, and are back when the
 * owner switches to own again.
 */
function ServiceChoice({ service, value, onChange, children }: ServiceChoiceProps) {
  const { t } = useT();
  const options = PROVIDERS.map((provider) => ({
    value: provider,
    label: t(`settings.platform.owner.${provider}.${service}`),
  }));
  return (
    <div className="platform-choice">
      <Field label={t(`settings.platform.choice.${service}`)}>
        <Segmented options={options} value={value} onChange={onChange} />
      </Field>
      {value === 'own' && children}
    </div>
  );
}

/**
 * Edits one address and tries it out. The address belongs to the form, while the running test and
 * its answer are kept here.
 */
function UrlWithTest({
  name,
  value,
  onChange,
  label,
  hint,
}: FieldBinding<string | null> & { label: string; hint: string }) {
  const { t } = useT();
  const [testing, setTesting] = useState(false);
  const [tested, setTested] = useState<{ url: string; ok: boolean; message: string }>();
  // The address may have been edited while its test ran.
  const result = tested?.url === value ? tested : undefined;

  // Takes the address as an argument, so the answer is stored with the address that was tested and
  // not with what the field holds by then.
  async function test(url: string) {
    setTesting(true);
    // A failed call is turned into the same shape as a negative answer. It is then shown under the
    // field, and the button stops loading in either case.
    const answer = await call('platform.testConnection', { url }).catch((failure) => ({
      ok: false,
      message: errorMessage(failure),
    }));
    setTested({ url, ...answer });
    setTesting(false);
  }

  // The status line is there from the start and only its text changes, which lets a screen reader
  // announce the result.
  return (
    <div>
      <Field
        name={name}
        label={label}
        hint={hint}
        error={hasProblem(value) && t('settings.platform.url_problem')}
      >
        <div className="settings-adder">
          <Input
            dir="ltr"
            inputMode="url"
            spellCheck={false}
            placeholder="https://server.example.com"
            value={value ?? ''}
            onChange={(event) => {
              // The old answer goes with the first key press, so it does not come back when the
              // same address is typed again.
              setTested(undefined);
              // Spaces around the address are cut off, and a blank field becomes null.
              onChange(event.target.value.trim() || null);
            }}
          />
          <Button
            type="button"
            disabled={!value || hasProblem(value)}
            loading={testing}
            onClick={() => value && test(value)}
          >
            {t('settings.platform.test')}
          </Button>
        </div>
      </Field>
      <p role="status" className="settings-note" data-tone={result?.ok ? 'ok' : 'bad'}>
        {result &&
          (result.ok
            ? t('settings.platform.connected', { message: storedText(result.message) })
            : storedText(result.message))}
      </p>
    </div>
  );
}
