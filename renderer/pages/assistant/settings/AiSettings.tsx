/*
 * Builds the assistant's settings from one status query. The consent card is there for everyone;
 * the rest appears only with consent and the right to manage, and some of it only with the
 * intelligence module. Consent changes write the returned status into the query, while the other
 * cards save first and then have the query read again.
 */
import { useNavigate } from 'react-router';

import type { AiStatus } from '../../../../main/services/assistant/records.ts';
import { call } from '../../../core/calls.ts';
import { date } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import { Button, Loaded, Spinner, Toggle, useAttempt } from '../../../kit/index.ts';
import { BriefSettings } from './BriefSettings.tsx';
import { Drafts } from './Drafts.tsx';
import { FindingSettings } from './FindingSettings.tsx';

export default function AiSettings() {
  const query = useQuery('ai.status', undefined, { live: false });
  return (
    <Loaded query={query} waiting={<Spinner />}>
      {(status) => {
        // Each layer narrows the one before. The settings for the brief also need the feature to
        // be switched on and a right of their own, so switching the brief off in `Parts` removes
        // its card after the reload.
        const { consented, can_manage, can_manage_brief, modules, preferences } = status;
        // The props shared by the cards that save. `onSaved` reads the status again, so they show
        // what was stored.
        const card = { status, onSaved: query.revalidate };
        return (
          <>
            <ConsentCard status={status} onChange={query.setData} />
            {consented && can_manage && <Parts {...card} />}
            {consented && can_manage && modules.intelligence && (
              <>
                {preferences.features.brief && can_manage_brief && <BriefSettings {...card} />}
                <FindingSettings {...card} />
                <Drafts />
              </>
            )}
          </>
        );
      }}
    </Loaded>
  );
}

/**
 * Shows who agreed and when, and the allowance where there is a limit.
 */
function ConsentCard({ status, onChange }: { status: AiStatus; onChange: (status: AiStatus) => void }) {
  const { t } = useT();
  const navigate = useNavigate();
  const { busy, attempt } = useAttempt();
  const {
    consented,
    consent,
    relay: { allowance },
  } = status;
  // The returned status goes straight into the query. Once it says that consent is gone, the cards
  // below disappear without another request.
  const switchOff = () =>
    attempt(async () => onChange(await call('ai.consent', { agree: false })), {
      done: t('ai.settings.turned_off'),
      failed: t('common.toast.could_not_save'),
    });
  // The two directions differ. Switching off happens here, while switching on only leads to the
  // assistant's page, where the user sees what is sent before agreeing. The keys keep React from
  // reusing one button for the other.
  const button = consented ? (
    <Button key="off" loading={busy} onClick={switchOff}>
      {t('ai.settings.turn_off')}
    </Button>
  ) : (
    <Button key="on" variant="primary" onClick={() => navigate('/assistant')}>
      {t('ai.settings.turn_on')}
    </Button>
  );
  return (
    <SettingsCard title={t('ai.settings.title')} description={t('ai.lead')} footer={button}>
      <p>
        {consented
          ? t('ai.settings.on', { date: date(consent.at), name: consent.by_name ?? '—' })
          : t('ai.settings.off')}
      </p>
      {allowance && allowance.limit > 0 && (
        <p>
          {t('ai.settings.allowance', {
            used: allowance.used,
            limit: allowance.limit,
            date: date(allowance.resets_at),
          })}
        </p>
      )}
    </SettingsCard>
  );
}

/**
 * Pairs each feature with the module it depends on; null means that it needs none. The names are
 * also used in the translation keys and as the keys of the saved preferences.
 */
const PARTS = [
  ['assistant', null],
  ['brief', 'intelligence'],
  ['anomalies', 'intelligence'],
  ['forecasting', 'intelligence'],
  ['marketing', 'marketing'],
] as const;

/**
 * All the toggles share one attempt, so saving one disables the others until it is finished.
 */
function Parts({ status, onSaved }: { status: AiStatus; onSaved: () => Promise<void> }) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  // Sends only the feature that changed. Because `onSaved` is part of the chain, the toggles stay
  // disabled until the status has been read again and do not jump back to the old value in
  // between.
  const save = (features: Partial<AiStatus['preferences']['features']>) =>
    attempt(() => call('ai.saveSettings', { features }).then(onSaved), {
      done: t('ai.settings.saved'),
      failed: t('common.toast.could_not_save'),
    });
  return (
    <SettingsCard title={t('ai.settings.parts.title')} description={t('ai.settings.parts.lead')}>
      {PARTS.map(([part, module]) => {
        // With its module off, a feature is shown as off and locked whatever its preference says.
        // The preference itself is left alone, so a `marketing` that was on shows as on again once
        // the module is back.
        const available = !module || status.modules[module];
        return (
          <Toggle
            key={part}
            label={t(`ai.settings.part.${part}`)}
            hint={t(available ? `ai.settings.part.${part}_hint` : 'ai.settings.part.module_off')}
            checked={available && status.preferences.features[part]}
            disabled={busy || !available}
            onChange={(on) => save({ [part]: on })}
          />
        );
      })}
    </SettingsCard>
  );
}
