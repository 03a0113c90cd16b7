/*
 * Switches a till between working alone, being the main till and being linked to one, and shows
 * how the link is doing. The status is fetched on opening and again on `event.lanStatus`, then
 * laid under a draft: what was typed or chosen wins until a save has reloaded the status and
 * emptied the draft. On a till that is not linked, choosing standalone or server saves at once,
 * while choosing client only brings up the card for linking. A linked till has to be unlinked
 * first, whatever it changes to.
 */
import { type FormEvent, useEffect, useState } from 'react';
import type { LanMode, LanOverview } from '../../../main/services/link/records.ts';
import { isUsablePort } from '../../../shared/link/ports.ts';
import { digitsOnly } from '../../../shared/typedNumbers.ts';
import { call, onEvent } from '../../core/calls.ts';
import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { LinkToMainTill, RestartToFinish, useLeaveQuestion } from '../../features/link/index.ts';
import { SettingsCard } from '../../features/settings/index.ts';
import {
  Badge,
  Button,
  ChoiceTile,
  ChoiceTiles,
  ErrorState,
  Field,
  Input,
  Notice,
  Row,
  useAttempt,
  useConfirm,
} from '../../kit/index.ts';
import { MainTill } from './MainTill.tsx';
import './connection.css';

const MODES = ['standalone', 'server', 'client'] as const;

/** Whether this till works alone, is the main till of others, or is linked to one. */
export default function ConnectionSettings() {
  const { t } = useT();
  const { data, error, refresh, revalidate } = useQuery('lan.status');
  // What `onEvent` returns is passed on to React as the cleanup of the effect. Braces around the
  // body without a return would lose it.
  useEffect(() => onEvent('event.lanStatus', () => void revalidate()), [revalidate]);
  // Data goes before an error, so the error shows only while there is no status to work with.
  if (data) return <Connection lan={data} reload={revalidate} />;
  return (
    <SettingsCard title={t('settings.section.connection')} description={t('settings.lan.description')}>
      {error && <ErrorState message={error} onRetry={refresh} />}
    </SettingsCard>
  );
}

/** What was chosen or typed and is not saved yet. */
type Draft = { mode?: LanMode; name?: string; port?: string };

function Connection({ lan, reload }: { lan: LanOverview; reload(): Promise<void> }) {
  const { t } = useT();
  const confirm = useConfirm();
  const leaveQuestion = useLeaveQuestion();
  const { busy, attempt } = useAttempt();
  const [draft, setDraft] = useState<Draft>({});
  // The saved value steps in only where the draft has undefined. An empty string is kept, so a
  // name that is deleted in full stays empty instead of jumping back to the saved one.
  const { mode = lan.mode, name = lan.name, port = String(lan.port) } = draft;
  const failed = t('settings.lan.could_not');

  // The reload comes first. With the draft cleared before it, the fields would fall back to the
  // old saved values until the new status arrived.
  async function showSaved() {
    await reload();
    setDraft({});
  }

  // The type shuts out 'client', which is reached by linking and not by this call. The save button
  // is disabled for a blank name, but a mode tile can still lead here with one, and the name is
  // then sent as undefined.
  function apply(next: Exclude<LanMode, 'client'>) {
    const change = {
      mode: next,
      name: name.trim() || undefined,
      port: isUsablePort(Number(port)) ? Number(port) : undefined,
    };
    return attempt(() => call('lan.setMode', change).then(showSaved), {
      done: t('settings.lan.saved'),
      failed,
    });
  }

  // Unlinking comes before the till can become a main till; for 'standalone' it is the whole step.
  // The second call names the mode alone, since a linked till shows no fields for a name or a
  // port.
  async function leave(next: LanMode) {
    await call('lan.unlink');
    if (next === 'server') await call('lan.setMode', { mode: next });
  }

  async function choose(next: LanMode) {
    // `mode` is the one on screen, not the saved one. Someone on a standalone till who picked
    // client and goes back to standalone passes this check and saves standalone again.
    if (next === mode) return;
    // `finally` and not `then`, because unlinking can succeed and the call after it fail. The page
    // must then still show that the link is gone, and the failure goes on to `attempt`.
    if (lan.mode === 'client')
      return attempt(() => leave(next).finally(showSaved), { ask: leaveQuestion, failed });
    // The question comes only when devices are linked to this main till: with 2 of them, both
    // standalone and client ask first, and with none the change goes ahead.
    const count = lan.devices.length;
    if (lan.mode === 'server' && next !== 'server' && count > 0) {
      const stops = await confirm({
        title: t('settings.lan.stop_server_title'),
        message: t('settings.lan.stop_server_message', { count }),
        confirmLabel: t('settings.lan.stop_server'),
      });
      if (!stops) return;
    }
    if (next === 'client') setDraft({ ...draft, mode: next });
    else await apply(next);
  }

  // `preventDefault` keeps the browser from sending the form itself and loading the page anew.
  function onSubmit(event: FormEvent) {
    event.preventDefault();
    if (!busy && mode !== 'client') void apply(mode);
  }

  const restartMessage =
    lan.mode === 'client'
      ? t('settings.lan.restart_linked', { name: lan.link?.hub_name ?? t('settings.lan.main_till') })
      : t('settings.lan.restart_standalone');
  // Goes by the saved mode. While client is merely chosen this is null, which brings up the card
  // for linking below instead of `LinkedTo`.
  const link = lan.mode === 'client' ? lan.link : null;
  return (
    <>
      <SettingsCard title={t('settings.section.connection')} description={t('settings.lan.description')}>
        {lan.restart_required && <RestartToFinish message={restartMessage} />}
        <Field group label={t('settings.lan.mode_label')} className="lan-modes">
          <ChoiceTiles least={200}>
            {MODES.map((option) => (
              <ChoiceTile
                key={option}
                label={t(`settings.lan.mode.${option}`)}
                pressed={option === mode}
                disabled={busy}
                onClick={() => choose(option)}
              >
                <small>{t(`settings.lan.mode.${option}_body`)}</small>
              </ChoiceTile>
            ))}
          </ChoiceTiles>
        </Field>
        {mode !== 'client' && (
          <form className="lan-link" onSubmit={onSubmit}>
            <div className="lan-with-port">
              <Field label={t('settings.lan.name')} hint={t('settings.lan.name_hint')}>
                <Input
                  maxLength={60}
                  value={name}
                  onChange={({ target }) => setDraft({ ...draft, name: target.value })}
                />
              </Field>
              {mode === 'server' && (
                <Field label={t('settings.lan.port')}>
                  <Input
                    dir="ltr"
                    inputMode="numeric"
                    maxLength={5}
                    value={port}
                    onChange={({ target }) => setDraft({ ...draft, port: digitsOnly(target.value) })}
                  />
                </Field>
              )}
            </div>
            <Row>
              <Button type="submit" loading={busy} disabled={name.trim() === ''}>
                {t('common.actions.save')}
              </Button>
            </Row>
          </form>
        )}
      </SettingsCard>
      {mode === 'server' && lan.mode === 'server' && <MainTill lan={lan} reload={reload} />}
      {mode === 'client' && link && <LinkedTo lan={lan} link={link} />}
      {mode === 'client' && !link && (
        <SettingsCard title={t('settings.lan.link_offer')} description={t('settings.lan.link_intro')}>
          {lan.unsynced > 0 && (
            <Notice tone="warn">{t('settings.lan.unsynced_note', { count: lan.unsynced })}</Notice>
          )}
          <LinkToMainTill onLinked={showSaved} />
        </SettingsCard>
      )}
    </>
  );
}

/**
 * The badge is left out while a restart is due, when `RestartToFinish` already stands at the top
 * of the page.
 */
function LinkedTo({ lan, link }: { lan: LanOverview; link: NonNullable<LanOverview['link']> }) {
  const { t, tk } = useT();
  const { connected } = lan.status;
  // Becomes false when the status is that of another mode, which the choice below treats like
  // having no problem.
  const problem = lan.status.mode === 'client' && lan.status.problem;
  // A working connection wins over a reported problem, and a problem wins over the general text.
  const state = connected
    ? t('settings.lan.connected')
    : problem
      ? tk(problem.key, problem.params)
      : t('settings.lan.not_connected');
  return (
    <SettingsCard
      title={t('settings.lan.linked_to', { name: link.hub_name })}
      description={
        <>
          <bdi dir="ltr">{`${link.address}:${link.port}`}</bdi>
          {' · '}
          {t('settings.lan.linked_since', { when: dateTime(link.linked_at) })}
        </>
      }
      action={
        !lan.restart_required && (
          <Badge className="lan-state" tone={connected ? 'ok' : 'bad'}>
            {state}
          </Badge>
        )
      }
    />
  );
}
