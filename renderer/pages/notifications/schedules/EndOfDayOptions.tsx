/*
 * Edits the options of an end-of-day summary and tries them out before they are saved. The options
 * belong to the parent, and each control hands back a full copy with one field replaced. Preview
 * and test both send the current options to the main process: a preview answer is kept in local
 * state and drawn below, while a test answer is turned into a toast. Busy state is held separately
 * for the two, so one button's spinner doesn't affect the other.
 */
import { Eye, FlaskConical } from 'lucide-react';
import { useState } from 'react';

import type { ScheduleAnswers } from '../../../../main/services/cycle/schedules/records.ts';
import type { EndOfDayPreview } from '../../../../main/services/endOfDay/records.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { type EndOfDayParams, EOD_SECTIONS } from '../../../../shared/reports/endOfDay.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { storedText } from '../../../core/refusals.ts';
import { DocumentFrame } from '../../../features/printPreview/index.ts';
import {
  Button,
  Checkbox,
  Columns,
  Row,
  Section,
  Segmented,
  SelectField,
  Stack,
  type ToastMessage,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { CheckList } from './CheckList.tsx';
import { checkText } from './scheduleTexts.ts';

type EndOfDayOptionsProps = {
  value: EndOfDayParams;
  onChange: (options: EndOfDayParams) => void;
  /**
   * These names are also the ones the test request uses, since the object is spread into it.
   */
  recipients: { email_recipients: string[]; whatsapp_numbers: string[] };
  /** The schedule's name, for the test. */
  name: string;
};

/** What the end-of-day summary covers, with a preview and a test. The schedule's editor saves the options. */
export function EndOfDayOptions({ value, onChange, recipients, name }: EndOfDayOptionsProps) {
  const translator = useT();
  const { t } = translator;
  const toast = useToast();
  // Branches still loading or not available count as none. The branch choice appears only from two
  // branches up, as with one there is nothing to choose.
  const branches = useQuery('branches.list', undefined, { live: false }).data ?? [];
  const [preview, setPreview] = useState<EndOfDayPreview | null>(null);
  const previewing = useAttempt();
  const testing = useAttempt();
  // The addition happens before the comparison: one address and no numbers gives 1, so the test is
  // allowed. Only two empty lists disable it.
  const nobody = recipients.email_recipients.length + recipients.whatsapp_numbers.length === 0;

  // The preview is a snapshot of the options at the click; later edits don't update it until the
  // button is pressed again. If the call throws, setPreview is not reached and the earlier preview
  // stays.
  const showPreview = () =>
    previewing.attempt(
      async () => setPreview(await call('notifications.previewEndOfDay', { params: value })),
      {
        failed: t('settings.notifications.eod.preview_failed'),
      },
    );

  function sendTest() {
    // The test uses what is in the editor now, saved or not. A name of only spaces falls back to
    // the default, so a test can run before the schedule is named.
    const test = {
      name: name.trim() || t('settings.notifications.eod.default_name'),
      params: value,
      ...recipients,
    };
    // Any answer leads to a toast, even one saying that nothing was sent. The failed text appears
    // only when the call itself throws.
    return testing.attempt(
      async () => toast.push(testOutcome(translator, await call('notifications.testEndOfDay', test))),
      {
        failed: t('settings.notifications.eod.test_failed'),
      },
    );
  }

  return (
    <>
      <SelectField
        label={t('settings.notifications.eod.day')}
        hint={t('settings.notifications.eod.day_hint')}
        value={value.day}
        onChange={(day) => onChange({ ...value, day })}
        options={[
          { value: 'today', label: t('settings.notifications.eod.day_today') },
          { value: 'yesterday', label: t('settings.notifications.eod.day_yesterday') },
        ]}
      />
      {branches.length > 1 && (
        <Section
          title={t('settings.notifications.eod.stands')}
          hint={t('settings.notifications.eod.stands_hint')}
        >
          <Ticks
            options={branches.map(({ id, name }) => ({ value: id, label: name }))}
            ticked={value.branch_ids}
            onChange={(branch_ids) => onChange({ ...value, branch_ids })}
          />
        </Section>
      )}
      <Section
        title={t('settings.notifications.eod.include')}
        hint={t('settings.notifications.eod.include_hint')}
      >
        <Ticks
          options={EOD_SECTIONS.map((key) => ({
            value: key,
            label: t(`settings.notifications.eod.section.${key}`),
          }))}
          ticked={value.sections}
          onChange={(sections) => onChange({ ...value, sections })}
        />
      </Section>
      <SelectField
        label={t('settings.notifications.eod.mismatch')}
        hint={t('settings.notifications.eod.mismatch_hint')}
        value={value.on_mismatch}
        onChange={(on_mismatch) => onChange({ ...value, on_mismatch })}
        options={[
          { value: 'send', label: t('settings.notifications.eod.mismatch_send') },
          { value: 'hold', label: t('settings.notifications.eod.mismatch_hold') },
        ]}
      />
      <Row>
        <Button type="button" icon={Eye} loading={previewing.busy} onClick={showPreview}>
          {t('settings.notifications.eod.preview')}
        </Button>
        <Button type="button" icon={FlaskConical} loading={testing.busy} disabled={nobody} onClick={sendTest}>
          {t('settings.notifications.eod.send_test')}
        </Button>
        {nobody && (
          <span className="settings-note">{t('settings.notifications.eod.test_needs_recipients')}</span>
        )}
      </Row>
      {preview && <Preview {...preview} />}
    </>
  );
}

type TicksProps<Value> = {
  options: { value: Value; label: string }[];
  ticked: Value[];
  onChange: (ticked: Value[]) => void;
};

/**
 * A group of checkboxes over a list of values, used for branch ids and for section keys. It never
 * changes the array it was given. Ticking appends, so the result follows the order of clicks and
 * not that of the options: with [1, 3], ticking 2 gives [1, 3, 2], and then unticking 3 gives [1,
 * 2].
 */
function Ticks<Value extends string | number>({ options, ticked, onChange }: TicksProps<Value>) {
  return (
    <Columns gap="xs" least={180}>
      {options.map(({ value, label }) => (
        <Checkbox
          key={value}
          label={label}
          checked={ticked.includes(value)}
          onChange={(on) => onChange(on ? [...ticked, value] : ticked.filter((other) => other !== value))}
        />
      ))}
    </Columns>
  );
}

/**
 * Both versions of the summary arrive in one answer, so switching the view needs no call. The
 * component stays mounted when a newer preview replaces the old one, so the chosen view is kept.
 */
function Preview({ date, checks, html, whatsapp }: EndOfDayPreview) {
  const { t } = useT();
  const [view, setView] = useState<'email' | 'whatsapp'>('email');
  const title = t('settings.notifications.eod.preview_for', { date });
  const options = (['email', 'whatsapp'] as const).map((value) => ({
    value,
    label: t(`settings.notifications.eod.as_${value}`),
  }));
  // Problems stand above either version, while the checks that passed are left out. The e-mail is
  // drawn as a document and the WhatsApp text in a read-only box that keeps its line breaks.
  return (
    <Section
      title={title}
      action={<Segmented aria-label={title} options={options} value={view} onChange={setView} />}
    >
      <Stack gap="s">
        <CheckList checks={checks} onlyProblems />
        {view === 'email' ? (
          <DocumentFrame
            className="eod-preview"
            html={html}
            title={t('settings.notifications.eod.as_email')}
          />
        ) : (
          <textarea
            className="input eod-preview"
            readOnly
            dir="auto"
            value={whatsapp}
            aria-label={t('settings.notifications.eod.as_whatsapp')}
          />
        )}
      </Stack>
    </Section>
  );
}

/**
 * Turns the answer to a test into one toast. The cases run from worst to best: nothing queued,
 * some failed, some waiting, all sent.
 */
function testOutcome(
  translator: Translator,
  { run, detail }: ScheduleAnswers['notifications.testEndOfDay'],
): ToastMessage {
  const { t } = translator;
  if (run.queued === 0) {
    // The reason for an empty queue is looked for among the checks: those whose key starts with
    // channel_off_ are written out, one per line. Without details the list is empty and the title
    // stands alone.
    const channelsOff = detail?.checks.filter(({ key }) => key.startsWith('channel_off_')) ?? [];
    const body = channelsOff.map((check) => checkText(translator, check)).join('\n');
    return { title: t('settings.notifications.eod.test_not_sent'), body, level: 'warning' };
  }
  // Without delivery details, every queued message counts as sent: 3 queued gives 3 sent, 0
  // waiting and 0 failed.
  const { sent = run.queued, waiting = 0, failed = 0, errors = [] } = detail?.delivery ?? {};
  // Either a failed count or a listed error is enough. The title then adds the waiting messages to
  // the failed ones: 2 sent, 1 failed and 1 waiting reads as 2 sent and 2 failed, while the body
  // names just the recipients with an error.
  if (failed + errors.length > 0) {
    return {
      title: t('settings.notifications.eod.test_partly', { sent, failed: failed + waiting }),
      body: errors.map(({ recipient, error }) => `${recipient}: ${storedText(error)}`).join('\n'),
      level: 'warning',
    };
  }
  // Here nothing has failed. Waiting messages take precedence over sent ones: with 1 sent and 2
  // waiting, the toast speaks of the 2.
  return waiting > 0
    ? { title: t('settings.notifications.eod.test_waiting', { count: waiting }), level: 'info' }
    : { title: t('settings.notifications.eod.test_sent', { count: sent }), level: 'success' };
}
