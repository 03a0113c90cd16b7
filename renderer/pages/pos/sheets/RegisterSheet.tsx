/*
 * Shows the state of the cash drawer and takes the amounts for opening a shift, closing it and
 * moving cash in or out. One mode selects the title, description, footer and body, and one pad
 * text serves every mode that asks for an amount. The sheet changes no figures itself: it calls
 * the handlers, and a new `report` from the caller brings the result back. Whether `report` is
 * null decides which modes are possible, so the mode is checked against it on each render.
 */
import { Fragment, type MouseEvent, useState } from 'react';
import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import type { ShiftReport } from '../../../../main/services/cash/records.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { useApp } from '../../../core/app.ts';
import { decimals, money, relative } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { storedText } from '../../../core/refusals.ts';
import {
  BreakdownLine,
  BreakdownSection,
  ColleaguesShift,
  ExpectedCash,
  ForeignCash,
  movedAmount,
  ShiftBreakdown,
} from '../../../features/cash/index.ts';
import { BranchField } from '../../../features/staff/index.ts';
import { Button, Chips, Columns, Drawer, NumberPad, padValue, Stat } from '../../../kit/index.ts';
import { Figures } from './Figures.tsx';
import { padKeepsKeys, Readout, Report, Step } from './parts.tsx';
import { DrawerDifference, takingsOf } from './shiftFigures.tsx';

/**
 * `open` needs a missing report, and `close`, `in` and `out` need a present one; `summary` fits
 * both.
 */
export type RegisterMode = 'summary' | 'open' | 'close' | 'in' | 'out';

/**
 * The reasons offered for each direction. Each value is also the end of a translation key, so a
 * new one needs a text under `pos.register.reason`.
 */
const REASONS = {
  in: ['change', 'float_top_up', 'owner_in'],
  out: ['bank_deposit', 'safe_drop', 'supplier', 'petty_cash', 'owner_out'],
} as const;

type Reason = (typeof REASONS)['in' | 'out'][number];

export type RegisterSheetProps = {
  /** Of the open shift; null when there is none. */
  report: ShiftReport | null;
  /**
   * Blocks the confirming button and the pad's Enter key, and is passed on to the list of
   * colleagues' shifts.
   */
  busy: boolean;
  initialMode?: RegisterMode;
  /**
   * Gets 0 when the button is pressed without a typed float; Enter on the pad demands a typed one.
   */
  onOpenShift: (openingFloat: number) => void;
  onJoinShift: (shiftId: number) => void;
  onCloseShift: (countedCash: number) => void;
  /** The drawer stands in another branch than the program supposed. */
  onSwitchBranch: (branchId: number) => void;
  onMovement: (movement: ChannelInput<'cash.movement'>) => void;
  onClose: () => void;
};

/** The drawer's figures, and the pad that opens and closes the shift and records cash in and out. */
export function RegisterSheet(props: RegisterSheetProps) {
  const { report, busy, initialMode = 'summary' } = props;
  const { t } = useT();
  // What was asked for last, which may no longer fit the shift. Once a shift has been opened,
  // `chosen` is still `open` but the report is no longer null, so `mode` below becomes `summary`
  // without any call to `go`. The same happens after closing.
  const [chosen, setMode] = useState(initialMode);
  const [text, setText] = useState('');
  const [reason, setReason] = useState<Reason | null>(null);
  const { amount, typed } = padValue(text, decimals());
  // The shift may have been opened or closed at another screen since.
  const mode = (chosen === 'open') === (report === null) ? chosen : 'summary';
  const isMovement = mode === 'in' || mode === 'out';
  // Each mode has its own condition: opening accepts an untouched pad, since a drawer may start
  // empty; closing needs a typed count, so that no entry is not taken for a count of zero; a
  // movement needs more than zero.
  const ready = !busy && (mode === 'open' || (isMovement ? amount > 0 : typed));

  // The modes share the pad and the reason, so both are emptied on every change. Otherwise an
  // amount typed as cash in would turn up as the counted cash.
  function go(next: RegisterMode) {
    setMode(next);
    setText('');
    setReason(null);
  }

  // `detail` is the click count of the event: 1 for a single click, 2 for the second press of a
  // double click, and 0 when the button is pressed from the keyboard, which therefore still opens
  // the shift.
  function confirm({ detail: clicks }: MouseEvent) {
    // "Open a shift" stood in this place a moment ago: a double press on it must not open with no float.
    if (mode === 'open' && clicks < 2) props.onOpenShift(amount);
    if (mode === 'close') props.onCloseShift(amount);
    if (!isMovement) return;
    // The amount is positive in both directions; `kind` carries the direction, as `cash_in` or
    // `cash_out`. The reason is sent as English text whatever language the screen uses, and
    // `Summary` passes it through `storedText` for display. No chosen reason is sent as the text
    // for `none`.
    props.onMovement({
      kind: `cash_${mode}`,
      amount,
      reason: english(`pos.register.reason.${reason ?? 'none'}`),
      is_owners: reason === 'owner_in' || reason === 'owner_out',
    });
    // Empties the pad as well, so the same movement is not left standing ready for another press.
    go('summary');
  }

  const id = String(report?.shift.id ?? '');
  const titles = {
    summary: report ? t('pos.register.title_open', { id }) : t('pos.register.title_closed'),
    open: t('pos.register.title_open_shift'),
    close: t('pos.register.title_close', { id }),
    in: t('pos.register.title_in'),
    out: t('pos.register.title_out'),
  };
  function description(): string {
    // Has to come first, as the last text reads the shift from the report.
    if (!report) return t(mode === 'open' ? 'pos.till.closed.open_it' : 'pos.register.description_closed');
    if (mode === 'out') return t('sales.cash.movement.change_back', { cash_in: t('pos.register.cash_in') });
    return t('pos.register.description_open', {
      cashier: report.shift.cashier_name ?? '',
      when: relative(report.shift.opened_at),
    });
  }

  const footer =
    mode === 'summary' ? (
      <SummaryActions shiftOpen={report !== null} onGo={go} />
    ) : (
      <>
        <Button type="button" onClick={() => go('summary')}>
          {t('common.actions.back')}
        </Button>
        <Button
          type="button"
          variant="primary"
          className="sheet-main-action"
          disabled={!ready}
          onClick={confirm}
        >
          {t(`pos.register.confirm.${mode}`)}
        </Button>
      </>
    );

  // The footer and the step are both keyed by the mode, so React builds them anew when it changes.
  // Without the keys a button in the same place could be reused and keep its focus.
  return (
    <Drawer
      touch
      title={titles[mode]}
      description={description()}
      onClose={props.onClose}
      footer={<Fragment key={mode}>{footer}</Fragment>}
    >
      {mode === 'summary' ? (
        <Step key={mode}>{report ? <Summary report={report} /> : <p>{t('pos.register.no_shift')}</p>}</Step>
      ) : (
        <Step key={mode}>
          {mode === 'open' && (
            <>
              <ColleaguesShift busy={busy} onJoin={props.onJoinShift} />
              <BranchField value={null} onChange={(id) => id && props.onSwitchBranch(id)} />
            </>
          )}
          <Readout label={t(`pos.register.entry.${mode}`)} value={money(amount)} dimmed={!typed} />
          {isMovement && (
            <div {...padKeepsKeys}>
              <Chips
                aria-label={t('pos.register.reasons')}
                options={REASONS[mode].map((value) => ({ value, label: t(`pos.register.reason.${value}`) }))}
                value={reason}
                onChange={setReason}
              />
            </div>
          )}
          {mode === 'close' && report && (
            <>
              <CountStatus expected={report.expectedCash} counted={typed ? amount : null} />
              <ForeignCash report={report} counting />
            </>
          )}
          <NumberPad
            size={isMovement ? 54 : 60}
            value={text}
            onChange={setText}
            allowDecimal={decimals() > 0}
            // Without a float it could be the second press on "Open a shift".
            onEnter={mode === 'open' && typed && ready ? () => props.onOpenShift(amount) : undefined}
          />
          {mode === 'close' && report && <ShiftBreakdown report={report} movements />}
        </Step>
      )}
    </Drawer>
  );
}

/**
 * Without a shift, opening one is the only action and takes the focus. With one, closing is always
 * offered, and cash in and out only to those permitted to record movements.
 */
function SummaryActions({ shiftOpen, onGo }: { shiftOpen: boolean; onGo: (mode: RegisterMode) => void }) {
  const { t } = useT();
  const movesCash = useApp((app) => app.can('cash.movement'));
  if (!shiftOpen) {
    return (
      <Button type="button" variant="primary" block autoFocus onClick={() => onGo('open')}>
        {t('pos.register.open_new_shift')}
      </Button>
    );
  }
  return (
    <>
      {movesCash && (
        <>
          <Button type="button" onClick={() => onGo('in')}>
            {t('pos.register.cash_in')}
          </Button>
          <Button type="button" onClick={() => onGo('out')}>
            {t('pos.register.cash_out')}
          </Button>
        </>
      )}
      <Button type="button" variant="primary" className="sheet-main-action" onClick={() => onGo('close')}>
        {t('pos.register.close_shift')}
      </Button>
    </>
  );
}

/**
 * Compares the count with the expected cash while it is being typed. Null means nothing has been
 * typed yet: the expected amount is shown then, rather than a shortage of the whole drawer.
 */
function CountStatus({ expected, counted }: { expected: number; counted: number | null }) {
  const { t } = useT();
  if (counted === null) {
    return (
      <DrawerDifference difference={null}>
        {t('pos.register.expected', { amount: money(expected) })}
      </DrawerDifference>
    );
  }
  const difference = counted - expected;
  // With 10000 expected, a count of 10250 gives 250 and `over_by`, and 9750 gives -250 and
  // `short_by`. A difference of 0 is falsy and picks `balances` below, so the value here does not
  // matter then.
  const off = difference > 0 ? 'over_by' : 'short_by';
  return (
    <DrawerDifference difference={difference}>
      {t(`pos.register.${difference ? off : 'balances'}`)}
    </DrawerDifference>
  );
}

function Summary({ report }: { report: ShiftReport }) {
  const { t, tk } = useT();
  // Cash is left out because the rows above already break it down. Cash out and refunds are
  // negated there so that the column adds up: 10000 float + 25000 sales + 2000 in - 5000 out -
  // 1000 refunds = 31000 expected.
  const otherMethods = report.byMethod.filter((method) => method.kind !== 'cash');
  return (
    <Report>
      <Columns gap="s" least={160}>
        <ExpectedCash label={t('pos.register.expected_in_drawer')} report={report} />
        <Stat label={t('pos.register.all_takings')} value={money(takingsOf(report))} />
      </Columns>
      <Figures
        rows={[
          { label: t('pos.register.row.opening_float'), value: money(report.shift.opening_float) },
          { label: t('pos.register.row.cash_sales'), value: money(report.cashSales) },
          { label: t('pos.register.row.cash_in'), value: money(report.cashIn) },
          { label: t('pos.register.row.cash_out'), value: money(-report.cashOut) },
          { label: t('pos.register.row.cash_refunds'), value: money(-report.refunds) },
          {
            label: t('pos.register.row.expected_cash'),
            value: money(report.expectedCash),
            emphasis: 'strong',
          },
          ...otherMethods.map(({ name, amount }) => ({
            label: name,
            value: money(amount),
            emphasis: 'muted' as const,
          })),
        ]}
      />
      <ForeignCash report={report} />
      {report.movements.length > 0 && (
        <BreakdownSection title={t('pos.shift_breakdown.movements')}>
          {report.movements.map((movement) => (
            <BreakdownLine
              key={movement.id}
              label={t('pos.register.movement_line', {
                when: relative(movement.created_at),
                kind: tk(
                  `pos.register.movement.${movement.kind}`,
                  undefined,
                  movement.kind.replace('_', ' '),
                ),
                reason: movement.reason ? storedText(movement.reason) : t('pos.register.reason.none'),
              })}
              value={money(movedAmount(movement))}
            />
          ))}
        </BreakdownSection>
      )}
      <ShiftBreakdown report={report} />
    </Report>
  );
}
