/*
 * Renders the buttons that save a statement as PDF and, for users with the customer.credit
 * permission, send statements or a reminder to the given customer ids. One busy value names the
 * action in progress; it disables all the buttons and marks the pressed one as loading. Each
 * action goes through run, which sets busy, awaits the work and clears busy again.
 */
import { BellRing, FileText, Mail, MessageSquare } from 'lucide-react';
import { useState } from 'react';
import type { ReminderChannel } from '../../../shared/receivables/paymentReminders.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, singlePress, useAttempt, useSavedFile, useToast } from '../../kit/index.ts';

/**
 * disabledReminder affects the reminder button alone; statements can still be saved and sent.
 */
type Props = { ids: number[]; disabledReminder?: boolean };

/** Saves or sends statements, and sends reminders, for one customer or several. */
export function AccountActionButtons({ ids, disabledReminder = false }: Props) {
  const { t } = useT();
  const maySend = useApp((app) => app.can('customer.credit'));
  // Until the query has data both channels count as off, so the sending buttons start out
  // disabled.
  const channels = useQuery('receivables.channels').data ?? { email: false, sms: false };
  const { busy, statementPdf, send } = useAccountActions(ids);
  const waiting = busy !== null;

  // A reminder goes out by a single channel: email when it is usable, otherwise sms. That is why
  // its button needs just one of the two, while each statement button needs its own channel.
  return (
    <>
      <Button size="sm" icon={FileText} disabled={waiting} loading={busy === 'pdf'} onClick={statementPdf}>
        {t('customers.receivables.statement_pdf')}
      </Button>
      {maySend && (
        <>
          {(['email', 'sms'] as const).map((channel) => (
            <Button
              key={channel}
              size="sm"
              icon={channel === 'email' ? Mail : MessageSquare}
              disabled={waiting || !channels[channel]}
              title={channels[channel] ? undefined : t(`customers.receivables.${channel}_off`)}
              loading={busy === `statement:${channel}`}
              onClick={singlePress(() => send('statement', channel))}
            >
              {t(`customers.receivables.${channel}_statement`)}
            </Button>
          ))}
          <Button
            size="sm"
            icon={BellRing}
            disabled={waiting || disabledReminder || !(channels.email || channels.sms)}
            loading={busy?.startsWith('reminder')}
            onClick={singlePress(() => send('reminder', channels.email ? 'email' : 'sms'))}
          >
            {t('customers.receivables.remind_now')}
          </Button>
        </>
      )}
    </>
  );
}

/**
 * Also forms part of translation keys: 'reminder' leads to reminders_queued, so a new value needs
 * its own texts.
 */
type Message = 'statement' | 'reminder';

function useAccountActions(ids: number[]) {
  const { t, tk } = useT();
  const { push } = useToast();
  const { attempt } = useAttempt();
  const reportSaved = useSavedFile();
  const [busy, setBusy] = useState<'pdf' | `${Message}:${ReminderChannel}` | null>(null);

  // Clearing busy relies on attempt settling even when the work fails; a rejection here would
  // leave the buttons disabled.
  async function run(key: typeof busy, work: () => Promise<void>) {
    setBusy(key);
    await attempt(work, { failed: t('customers.receivables.action_failed') });
    setBusy(null);
  }

  const statementPdf = () =>
    run('pdf', async () => {
      const saved = await call('receivables.statementPdf', { ids });
      const body = t('customers.receivables.statement_saved_body', { count: saved.count });
      reportSaved(saved, { title: t('customers.receivables.statement_saved'), body });
    });

  const send = (what: Message, channel: ReminderChannel) =>
    run(`${what}:${channel}`, async () => {
      const { queued, skipped } = await call('receivables.send', { ids, what, channel });
      // With 3 queued and 1 skipped, the title counts 3, the body has one line with the reason,
      // and the level is a warning. Reasons without a key show their plain message.
      push({
        title: t(`customers.receivables.${what}s_queued`, { count: queued }),
        body: skipped
          .map(({ key, params, message }) => (key ? tk(key, params, message) : message))
          .join('\n'),
        level: skipped.length > 0 ? 'warning' : 'success',
      });
    });

  return { busy, statementPdf, send };
}
