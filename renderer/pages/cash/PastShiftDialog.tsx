/*
 * Opens one shift by its id and shows its report in a dialog, with buttons to print it, close it
 * or correct its count. A single cash.shiftReport query feeds the title, the footer and the body,
 * so each of them has a state for the time before the data arrives. Closing and correcting both go
 * through CloseShiftDialog, which takes this dialog's place while it is open. The body is built by
 * PastShift, which takes its cash movements from movementsOf.
 */
import { Printer } from 'lucide-react';
import { useState } from 'react';
import type { ShiftReport } from '../../../main/services/cash/records.ts';
import { shiftDurationIn } from '../../../shared/durations.ts';
import { useApp } from '../../core/app.ts';
import { dateTime, dotted, money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import {
  BreakdownLine,
  BreakdownSection,
  CloseShiftDialog,
  ForeignCash,
  movedAmount,
  ShiftBreakdown,
  useShiftReportPrint,
} from '../../features/cash/index.ts';
import { Button, Columns, Loaded, Modal, Stack, Stat, Table, TableSkeleton } from '../../kit/index.ts';
import { differenceTone } from './differenceTone.ts';
import { movementKindLabel } from './movementKindLabel.ts';

export function PastShiftDialog({ id, onClose }: { id: number; onClose: () => void }) {
  // All the hooks stand above the early return for CloseShiftDialog. React needs them to run in
  // the same order on each render, so a new one belongs up here too.
  const translator = useT();
  const { t } = translator;
  const query = useQuery('cash.shiftReport', { id });
  // Undefined until the report is loaded. Title, description and footer test it, and the buttons
  // appear only once it is there.
  const shift = query.data?.shift;
  // Holders of cash.shift.any get the button for anybody's shift, others only for a shift whose
  // user_id is their own.
  const mayClose = useApp((app) => app.can('cash.shift.any') || shift?.user_id === app.session?.id);
  const [isClosing, setClosing] = useState(false);
  // The details give way to the closing dialog instead of lying beneath it. Closing that one only
  // resets isClosing, so the person comes back to the details and not to the list.
  if (isClosing && query.data) {
    return <CloseShiftDialog report={query.data} onClose={() => setClosing(false)} />;
  }
  // The two buttons exclude each other by status, though both open the same dialog. Correcting the
  // count of a closed shift also needs opened_here; closing an open shift does not. A shift
  // without a closing time shows the word for now as its end, and its duration is measured to the
  // moment of this render.
  return (
    <Modal
      onClose={onClose}
      footer={
        shift && (
          <>
            <PrintButton id={id} />
            {shift.status === 'closed' && mayClose && query.data?.opened_here && (
              <Button type="button" onClick={() => setClosing(true)}>
                {t('sales.cash.correct_count')}
              </Button>
            )}
            {shift.status === 'open' && mayClose && (
              <Button type="button" variant="primary" onClick={() => setClosing(true)}>
                {t('sales.cash.close_shift')}
              </Button>
            )}
          </>
        )
      }
      title={
        shift
          ? t('sales.cash.past_dialog.title', { id: String(id), cashier: shift.cashier_name ?? '' })
          : t('sales.cash.past_dialog.title_loading')
      }
      description={
        shift &&
        t('sales.cash.past_dialog.period', {
          from: dateTime(shift.opened_at),
          to: shift.closed_at ? dateTime(shift.closed_at) : t('sales.cash.past_dialog.now'),
          duration: shiftDurationIn(translator, shift.opened_at, shift.closed_at, new Date()),
        })
      }
    >
      <Loaded query={query} waiting={<TableSkeleton rows={4} cols={2} />}>
        {(report) => <PastShift report={report} />}
      </Loaded>
    </Modal>
  );
}

/**
 * A component of its own, so that the print hook is first run when the footer has a shift to
 * print. The preview has to be rendered along with the button, since the hook only hands it over.
 */
function PrintButton({ id }: { id: number }) {
  const { t } = useT();
  const { print, preview } = useShiftReportPrint(id);
  return (
    <>
      <Button type="button" icon={Printer} onClick={print}>
        {t('sales.cash.past_dialog.print')}
      </Button>
      {preview}
    </>
  );
}

/** They stay on the computer that has the drawer, and any other one knows only their sums. */
function movementsOf({ movements, shift, cashIn, cashOut, refunds }: ShiftReport) {
  // Recorded movements win, and the sums below are used only when there are none. The two are not
  // mixed, as that would count the same money twice.
  if (movements.length > 0) return movements;
  const sums = { float: shift.opening_float, cash_in: cashIn, cash_out: cashOut, refund: refunds };
  // Zero sums are dropped. A float of 100, cash out of 20 and nothing else gives two lines, float
  // 100 and cash_out 20. The amounts are left as they are here, because PastShift puts each line
  // through movedAmount. Each kind occurs once, so it can serve as the id and thus as the React
  // key.
  return Object.entries(sums)
    .filter(([, amount]) => amount > 0)
    .map(([kind, amount]) => ({ id: kind, kind, amount, reason: null, moved_by: null }));
}

/**
 * Draws the loaded report. The expected cash stored with the shift comes before the one worked out
 * in the report, which only fills in when the stored one is null. Counted cash and difference are
 * left out unless the shift is closed.
 */
function PastShift({ report }: { report: ShiftReport }) {
  const translator = useT();
  const { t } = translator;
  const { shift, byMethod } = report;
  // May hold real records or sums by kind; the lines below treat both alike. A sum has neither
  // reason nor person, so its label is the kind alone.
  const movements = movementsOf(report);
  return (
    <Stack className="past-shift">
      <Columns gap="s" least={140}>
        <Stat
          label={t('sales.cash.column.expected')}
          value={money(shift.expected_cash ?? report.expectedCash)}
        />
        {shift.status === 'closed' && (
          <>
            <Stat label={t('sales.cash.column.counted')} value={money(shift.actual_cash)} />
            <Stat
              label={t('sales.cash.column.difference')}
              value={money(shift.difference, { sign: true })}
              tone={differenceTone(shift.difference)}
            />
          </>
        )}
      </Columns>

      <ForeignCash report={report} />
      {byMethod.length > 0 && (
        <BreakdownSection title={t('sales.cash.by_method.title')}>
          <Table aria-label={t('sales.cash.by_method.title')} data-sort-managed="">
            <thead>
              <tr>
                <th>{t('sales.cash.past_dialog.column.method')}</th>
                <th className="num">{t('sales.cash.past_dialog.column.sales')}</th>
                <th className="num">{t('sales.cash.past_dialog.column.amount')}</th>
              </tr>
            </thead>
            <tbody>
              {byMethod.map(({ name, count, amount }, place) => (
                <tr key={place}>
                  <td>{name}</td>
                  <td className="num">{number(count)}</td>
                  <td className="num">{money(amount)}</td>
                </tr>
              ))}
            </tbody>
          </Table>
        </BreakdownSection>
      )}

      {shift.note && <p className="shift-note">{shift.note}</p>}

      <ShiftBreakdown report={report} />

      {movements.length > 0 && (
        <BreakdownSection title={t('sales.cash.movements.title')}>
          {movements.map((movement) => (
            <BreakdownLine
              key={movement.id}
              label={dotted(
                movementKindLabel(translator, movement.kind),
                movement.reason && storedText(movement.reason),
                movement.moved_by,
              )}
              value={money(movedAmount(movement))}
            />
          ))}
        </BreakdownSection>
      )}
    </Stack>
  );
}
