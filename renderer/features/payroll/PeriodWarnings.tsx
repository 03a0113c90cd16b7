/*
 * Shows what deserves a look before a period is paid, and can replace a draft that no longer
 * matches the records. One query brings lists of people and reasons, which become urgent texts, a
 * notice about new pay and calmer remarks, while differences in what was already paid go to their
 * own component. Preparing again, from the button or after the new pay dialog saves, creates a
 * run, discards the old draft if there is one and hands the new id to the caller.
 */
import { CalendarDays, RotateCcw, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import type { LeftOut, PayrollRun, PayrollWarnings } from '../../../main/services/hr/pay/records.ts';
import { daysBetween } from '../../../shared/days.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { date, dotted, todayInZone } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, Notice, singlePress, useAttempt } from '../../kit/index.ts';
import { NewPayDialog } from './NewPayDialog.tsx';
import { PaidDifferences, withAmounts } from './PaidDifferences.tsx';

type Props = {
  /**
   * Both ends are compared as text, so they need a form that sorts by day, with the year first and
   * the day last.
   */
  from: string;
  to: string;
  /** The draft of the period, unless one is only about to be prepared. */
  draft?: Pick<PayrollRun, 'id' | 'run_no' | 'created_at'>;
  /** Gets the id of the draft that has taken its place. */
  onPrepared?: (id: number) => void;
};

/** A paid period is closed for good, so this says what a run of it would leave unpaid. */
export function PeriodWarnings({ from, to, draft, onPrepared }: Props) {
  const { t } = useT();
  const mayPrepare = useApp((app) => app.can('payroll.run') || app.can('workforce.manage'));
  const mayCorrectHours = useApp((app) => app.can('users.manage'));
  const { attempt, busy } = useAttempt();
  // Holds the list as it was when the button was pressed, so a later answer of the query doesn't
  // change the people in an open dialog. Null means closed.
  const [askedDays, askDays] = useState<PayrollWarnings['new_pay' | 'new_pay_from'] | null>(null);
  // An empty or reversed period asks nothing: a missing `to` also fails `from <= to`, as no filled
  // text sorts before an empty one.
  const warnings = useQuery(
    'payroll.warnings',
    { from, to, run_id: draft?.id },
    { enabled: from !== '' && from <= to, keepPrevious: true },
  ).data;
  // A draft is measured against the day it was made, not against now: one made on the 28th for a
  // period to the 31st goes on warning after the month has ended, as it was drawn up before the
  // last days were over. The last day itself still counts as not over.
  const notOver = to >= todayInZone(draft && new Date(draft.created_at));
  // The defaults let everything below run before the first answer: with empty lists, only the
  // checks on the dates themselves can give a text.
  const {
    still_in = [],
    doubtful_hours = [],
    short_weeks = [],
    paid_leave = [],
    long_leave = [],
    leave_and_bonus = [],
    changed = [],
    changed_since_paid = [],
    left_out = [],
    paid_twice = [],
    skipped_days,
    leavers_owe = [],
    leavers_deductions = [],
    recorded_later = [],
    recorded_since = [],
    given_since = [],
    open_tasks = [],
    new_pay = [],
    new_pay_from = [],
    started_within = [],
  } = warnings ?? {};
  const leftOut = (reason: LeftOut, list: typeof withDays = namesOf) =>
    list(left_out.filter((person) => person.reason === reason));
  const addedSince = [
    ...left_out.filter(({ reason }) => reason === 'added_since').map(({ full_name }) => full_name),
    ...recorded_since.map(({ full_name, kind }) => dotted(full_name, t(`fashion.adjustment.${kind}`))),
    ...given_since.map(({ full_name, name }) => dotted(full_name, name)),
  ].join(', ');
  // Split because the two sides are treated differently: people with `covers_more` make the draft
  // outdated, while for the rest the text just says that they owe more than their pay.
  const mayCover = leavers_owe.filter(({ covers_more }) => covers_more);
  const usedUp = leavers_owe.filter(({ covers_more }) => !covers_more);
  const notCovered = leavers_deductions.map(({ full_name, name }) => dotted(full_name, name));
  // Gives false for an empty list, so that a sentence without names is filtered out instead of
  // shown.
  const said = (names: string, text: (names: { names: string }) => string) => names !== '' && text({ names });

  // The order here is the order on screen. The filter tests for text rather than for false,
  // because `skipped_days &&` can also give undefined.
  const urgent = [
    notOver && t('hr.payroll.period_not_over', { date: date(to) }),
    skipped_days &&
      t('hr.payroll.skipped_days', { from: date(skipped_days.from), to: date(skipped_days.to) }),
    daysBetween(from, to) >= 31 && t('hr.payroll.longer_than_month'),
    said(changed.join(', '), (names) => t('hr.payroll.pay_changed', names)),
    paid_twice.length > 0 && t('hr.payroll.paid_twice', { numbers: paid_twice.join(', ') }),
    said(addedSince, (names) => t('hr.payroll.added_since', names)),
    said(withAmounts(mayCover), (names) => t('hr.payroll.leavers_owe', names)),
    said(withAmounts(usedUp), (names) => t('hr.payroll.leavers_owe_more_than_pay', names)),
    said(notCovered.join(', '), (names) => t('hr.payroll.leavers_deductions', names)),
    said(long_leave.join(', '), (names) => t('hr.payroll.long_leave', names)),
    said(leave_and_bonus.join(', '), (names) => t('hr.payroll.leave_and_bonus', names)),
    said(open_tasks.join(', '), (names) => t('hr.payroll.open_tasks', names)),
    said(still_in.join(', '), (names) => t('hr.payroll.still_clocked_in', names)),
    said(withDays(doubtful_hours), (names) => t('hr.payroll.doubtful_hours', names)),
    !mayCorrectHours && still_in.length + doubtful_hours.length > 0 && t('hr.payroll.others_correct_hours'),
  ].filter((text) => typeof text === 'string');
  const weeks = short_weeks.map((week) => dotted(week.full_name, `${date(week.from)} – ${date(week.to)}`));
  const leave = paid_leave.map(({ full_name, days }) =>
    dotted(full_name, t('hr.leave.working_days', { days })),
  );
  const others = [
    said(leftOut('no_work'), (names) => t('hr.payroll.nothing_to_pay', names)),
    said(leave.join(', '), (names) => t('hr.payroll.paid_leave', names)),
    said(weeks.join(', '), (names) => t('hr.payroll.short_weeks', names)),
    said(recorded_later.join(', '), (names) => t('hr.payroll.recorded_later', { ...names, date: date(to) })),
    said(withDays(started_within), (names) => t('hr.payroll.started_within', names)),
    said(leftOut('starts_later', withDays), (names) => t('hr.payroll.starts_later', names)),
    said(leftOut('no_sign_in'), (names) =>
      t(mayOpen('/hr') ? 'hr.payroll.no_last_day' : 'hr.payroll.no_sign_in', names),
    ),
    said(leftOut('no_record'), (names) => t('hr.payroll.no_record', names)),
    said(leftOut('has_left'), (names) => t('hr.payroll.has_left', names)),
  ].filter((text) => text !== false);
  // Without a draft there is nothing to replace, so the button to prepare again stays away.
  const outdated = draft && (changed.length > 0 || mayCover.length > 0 || addedSince !== '');

  const failed = t('common.state.did_not_work');
  async function prepareAgain() {
    // The new run comes first: if creating it fails, the error ends the function here and the old
    // draft remains. The other way round, a failure would leave the period with no draft.
    const { run } = await call('payroll.create', { from, to });
    // After the new pay dialog this can also run without a draft, and then there is nothing to
    // discard.
    if (draft) await call('payroll.discard', { id: draft.id });
    onPrepared?.(run.id);
  }

  // Two notices use this, but the one for `new_pay_from` shows only while `new_pay` is empty, so
  // the page never has both buttons.
  const newPayButton = (people: NonNullable<typeof askedDays>) =>
    mayPrepare && (
      <Button type="button" icon={CalendarDays} onClick={() => askDays(people)}>
        {t('hr.payroll.new_pay_from')}
      </Button>
    );

  return (
    <>
      <PaidDifferences from={from} to={to} differences={changed_since_paid} />
      {urgent.length > 0 && (
        <Notice
          tone="warn"
          icon={TriangleAlert}
          action={
            outdated &&
            mayPrepare && (
              <Button
                type="button"
                icon={RotateCcw}
                loading={busy}
                onClick={singlePress(() => attempt(prepareAgain, { failed }))}
              >
                {t('hr.payroll.prepare_again')}
              </Button>
            )
          }
        >
          {urgent.map((text) => (
            <p key={text}>{text}</p>
          ))}
        </Notice>
      )}
      {new_pay.length > 0 && (
        <Notice tone="warn" icon={TriangleAlert} action={newPayButton(new_pay)}>
          {t('hr.payroll.new_pay', { names: namesOf(new_pay), date: date(from) })}
        </Notice>
      )}
      {new_pay.length === 0 && new_pay_from.length > 0 && (
        <Notice action={newPayButton(new_pay_from)}>
          {t('hr.payroll.new_pay_said', { names: withDays(new_pay_from) })}
        </Notice>
      )}
      {others.length > 0 && (
        <Notice>
          {others.map((text) => (
            <p key={text}>{text}</p>
          ))}
        </Notice>
      )}
      {askedDays && (
        <NewPayDialog
          people={askedDays}
          from={from}
          onSaved={() => attempt(prepareAgain, { failed })}
          onClose={() => askDays(null)}
        />
      )}
    </>
  );
}

function namesOf(people: readonly { full_name: string }[]): string {
  return people.map(({ full_name }) => full_name).join(', ');
}

function withDays(people: readonly { full_name: string; day: string }[]): string {
  return people.map(({ full_name, day }) => dotted(full_name, date(day))).join(', ');
}
