/*
 * Draws the drawer where a person clocks in or out and opens or closes the register. The panel
 * receives the day from its caller but queries the current cash shift itself, and hands the
 * resulting report to both halves: Attendance needs it to ask before clocking out with a register
 * open, Register to choose between its two dialogs. One clock value, now, drives the displayed
 * time and the running durations. Changes go through the staff call or the cash dialogs; nothing
 * here alters day or report directly.
 */
import { ChartColumn, LogIn, LogOut } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';

import type { ShiftReport } from '../../../main/services/cash/records.ts';
import type { MyDay } from '../../../main/services/staff/records.ts';
import { formatDurationIn, shiftDurationIn } from '../../../shared/durations.ts';
import { clockMinutes, LONGEST_NIGHT_SHIFT } from '../../../shared/hr/timeClock.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { clockTime, dateTime, longDate, money, number, time } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { mayOpen } from '../../core/pages.ts';
import { useQuery } from '../../core/queries.ts';
import { Trans } from '../../core/Trans.tsx';
import { useNow } from '../../core/useNow.ts';
import { CloseShiftDialog, OpenShiftDialog } from '../../features/cash/index.ts';
import {
  Badge,
  Button,
  Card,
  CardHeader,
  Drawer,
  Facts,
  Notice,
  Stack,
  useAttempt,
  useSurface,
  useToast,
} from '../../kit/index.ts';

/**
 * The day may be null; Attendance then shows the clocked-out state with no entries.
 */
type Props = { day: MyDay | null; onClose: () => void };

/**
 * One constant for the access check and the navigation, so the button cannot be offered for one
 * address and lead to another.
 */
const ATTENDANCE_REPORT = '/reports?report=attendance';

/** Clocking in and out, and one's own register. */
export default function MyDayPanel({ day, onClose }: Props) {
  const { t } = useT();
  // Phones pass a minute and other surfaces a second. The same value goes to Attendance, so the
  // clock and the time worked are taken from one moment.
  const now = useNow(useSurface().isPhone ? 60_000 : 1000);
  const navigate = useNavigate();
  const { session, can, moduleOn } = useApp();
  // Needs both the permission and the module. Without them the shift query is disabled and the
  // register part is left out.
  const hasRegister = can('cash.shift') && moduleOn('cash');
  const shift = useQuery('cash.currentShift', undefined, { enabled: hasRegister });
  // Null stands for no register access, no answer yet, or no open shift. That is why Register is
  // drawn only once loading is over: before that it would show an open register as closed.
  const report = (hasRegister && shift.data?.report) || null;

  return (
    <Drawer size="sm" title={t('staff.my_day.title')} description={session?.full_name} onClose={onClose}>
      <Stack>
        <div className="my-day-time">
          <strong className="num">{clockTime(now, true)}</strong>
          <span>{longDate(now)}</span>
        </div>
        <Attendance day={day} now={now} registerOpen={report?.shift.user_id === session?.id} />
        {hasRegister && !shift.loading && <Register report={report} />}
        {can('attendance.view') && mayOpen(ATTENDANCE_REPORT) && (
          <Button
            block
            variant="quiet"
            icon={ChartColumn}
            onClick={() => {
              // The drawer is closed before leaving, so it does not stay over the report.
              onClose();
              void navigate(ATTENDANCE_REPORT);
            }}
          >
            {t('staff.my_day.attendance_report')}
          </Button>
        )}
      </Stack>
    </Drawer>
  );
}

/**
 * The panel sets registerOpen by comparing the shift's user with the signed-in one, so a shift
 * belonging to a colleague does not bring up the question at clock-out.
 */
type AttendanceProps = { day: MyDay | null; now: Date; registerOpen: boolean };

function Attendance({ day, now, registerOpen }: AttendanceProps) {
  const translator = useT();
  const { t } = translator;
  const toast = useToast();
  const { busy, attempt } = useAttempt();
  // The running entry, if there is one. Its presence decides the badge, the sentence, the button
  // and which action punch sends.
  const open = day?.open;
  // A finished entry keeps its fraction, a running one is cut to whole minutes. At 12.7 minutes
  // the running entry reads 12, where the rounding in worded would already say 13.
  const entries = (day?.entries ?? []).map((entry) => {
    const minutes = clockMinutes(entry, now);
    return { ...entry, minutes: entry.clock_out ? minutes : Math.floor(minutes) };
  });
  // Rounds only at the moment of display. Two finished entries of 10.4 minutes each read 10, while
  // their sum of 20.8 reads 21, so the total can differ from the lines added up.
  const worded = (minutes: number) => formatDurationIn(translator, Math.round(minutes));
  // Otherwise two days become one long shift, of which a correction leaves only the first.
  const forgotToLeave = open && clockMinutes(open, now) > LONGEST_NIGHT_SHIFT * 60;

  // The action follows the entry known at the click, but the toast follows the action in the
  // answer, so it reports what was recorded. Errors are not caught here: they pass to attempt,
  // which is given the wording for failure. The button lets through clicks with a detail of 0 or
  // 1, so pressing it from the keyboard works as well.
  async function punch() {
    const answer = await call('staff.clockSelf', { action: open ? 'out' : 'in' });
    toast.push(
      answer.action === 'in'
        ? { title: t('staff.my_day.clocked_in_at', { time: clockTime() }), level: 'success' }
        : {
            title: t('staff.my_day.clocked_out'),
            body: t('staff.my_day.on_the_clock_for', { duration: worded(answer.minutes) }),
            level: 'success',
          },
    );
  }
  // Handed to attempt only when clocking out with one's own register open. It is a question and
  // not a bar: the confirm label lets the person clock out anyway. Clocking in passes undefined
  // instead.
  const stillOpen = {
    title: t('staff.my_day.register_open_title'),
    message: t('staff.my_day.register_open_message'),
    confirmLabel: t('staff.my_day.clock_out_anyway'),
  };

  return (
    <section>
      <Card>
        <CardHeader
          title={t('staff.my_day.attendance')}
          action={
            <Badge tone={open ? 'ok' : 'neutral'}>
              {t(open ? 'staff.my_day.on_the_clock' : 'staff.my_day.clocked_out')}
            </Badge>
          }
        />
        <Stack gap="s">
          <p>
            {open ? (
              <Trans
                k="staff.my_day.in_since"
                params={{
                  since: forgotToLeave ? dateTime(open.clock_in) : time(open.clock_in),
                  worked: shiftDurationIn(translator, open.clock_in, null, now),
                }}
                components={{ b: <strong />, w: <strong className="num" /> }}
              />
            ) : (
              t('staff.my_day.clock_in_hint')
            )}
          </p>
          {forgotToLeave && <Notice tone="warn">{t('staff.my_day.forgot_to_leave')}</Notice>}
          <p className="muted">
            {t('staff.my_day.today_so_far', {
              duration: worded(entries.reduce((sum, { minutes }) => sum + minutes, 0)),
            })}
          </p>
          <Button
            block
            variant={open ? 'ghost' : 'primary'}
            icon={open ? LogOut : LogIn}
            loading={busy}
            // The button turns into its opposite before the second half of a double click arrives.
            onClick={({ detail }) =>
              detail < 2 &&
              attempt(punch, {
                ask: open && registerOpen ? stillOpen : undefined,
                failed: t('staff.my_day.could_not'),
              })
            }
          >
            {t(open ? 'staff.my_day.clock_out' : 'staff.my_day.clock_in')}
          </Button>
          {entries.length > 0 && (
            <ol className="my-day-entries">
              {entries.map(({ id, clock_in, clock_out, minutes }) => (
                <li key={id}>
                  {clock_out
                    ? t('staff.my_day.session', { from: time(clock_in), to: time(clock_out) })
                    : t('staff.my_day.session_open', { from: time(clock_in) })}
                  <span className="num">{worded(minutes)}</span>
                </li>
              ))}
            </ol>
          )}
        </Stack>
      </Card>
    </section>
  );
}

/**
 * The report alone decides between open and closed: badge, figures or hint, button text and the
 * dialog to start all follow from it.
 */
function Register({ report }: { report: ShiftReport | null }) {
  const { t } = useT();
  // Remembers which dialog was asked for at the click. The closing dialog also needs a report, so
  // it disappears if the report becomes null, while the opening one stays until it calls onClose.
  const [dialog, setDialog] = useState<'open' | 'close' | null>(null);
  return (
    <section>
      <Card>
        <CardHeader
          title={t('staff.my_day.register')}
          action={
            <Badge tone={report ? 'ok' : 'neutral'}>
              {t(report ? 'staff.my_day.open' : 'staff.my_day.closed')}
            </Badge>
          }
        />
        <Stack gap="s">
          {report ? <RegisterFigures report={report} /> : <p>{t('staff.my_day.open_hint')}</p>}
          <Button block onClick={() => setDialog(report ? 'close' : 'open')}>
            {t(report ? 'staff.my_day.close_register' : 'staff.my_day.open_register')}
          </Button>
          <p className="field-hint">{t('staff.my_day.close_note')}</p>
        </Stack>
        {dialog === 'open' && <OpenShiftDialog onClose={() => setDialog(null)} />}
        {dialog === 'close' && report && <CloseShiftDialog report={report} onClose={() => setDialog(null)} />}
      </Card>
    </section>
  );
}

/**
 * Only formats what the report holds. The expected cash arrives ready-made and is not worked out
 * from the figures above it, so a change to that sum does not belong here.
 */
function RegisterFigures({ report }: { report: ShiftReport }) {
  const { t } = useT();
  // The amounts by payment method share one line, joined with dots, which is left out when the
  // list is empty.
  const { shift, sales, voided, byMethod } = report;
  return (
    <>
      <Facts
        items={[
          { label: t('staff.my_day.fact.opened'), value: dateTime(shift.opened_at) },
          { label: t('staff.my_day.fact.float'), value: money(shift.opening_float) },
          { label: t('staff.my_day.fact.sales'), value: `${number(sales.count)} · ${money(sales.total)}` },
          { label: t('staff.my_day.fact.cash_sales'), value: money(report.cashSales) },
          { label: t('staff.my_day.fact.refunds'), value: money(report.refunds) },
          { label: t('staff.my_day.fact.voided'), value: `${number(voided.count)} · ${money(voided.total)}` },
          {
            label: t('staff.my_day.fact.paid_in_out'),
            value: `${money(report.cashIn)} / ${money(report.cashOut)}`,
          },
          { label: t('staff.my_day.fact.expected'), value: <strong>{money(report.expectedCash)}</strong> },
        ]}
      />
      {byMethod.length > 0 && (
        <p className="muted">{byMethod.map(({ name, amount }) => `${name} ${money(amount)}`).join(' · ')}</p>
      )}
    </>
  );
}
