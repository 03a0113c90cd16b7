/*
 * Reports on a shift that has just been closed: how the counted cash compares with the expected,
 * how the expected cash comes about, and what each payment method took. The difference is worked
 * out here from the shift's count and the report. From here the cashier can print, sign out or go
 * back to the till, each through a handler of the caller.
 */
import { Printer } from 'lucide-react';
import type { ShiftReport } from '../../../../main/services/cash/records.ts';
import { money, number, relative } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { ForeignCash, ShiftBreakdown } from '../../../features/cash/index.ts';
import { Button, Modal } from '../../../kit/index.ts';
import { Figures } from './Figures.tsx';
import { Report } from './parts.tsx';
import { DrawerDifference, takingsOf } from './shiftFigures.tsx';

export type ShiftClosedSheetProps = {
  /** Of the shift that was just closed. */
  report: ShiftReport | null;
  /**
   * Holds back signing out only; printing and going back stay possible.
   */
  busy: boolean;
  onPrint: () => void;
  /** Signs out. */
  onFinish: () => void;
  /** Back to the till, to look for what is missing. */
  onClose: () => void;
};

export function ShiftClosedSheet({ report, busy, onPrint, onFinish, onClose }: ShiftClosedSheetProps) {
  const { t } = useT();
  // Without a report there is nothing to show, so the sheet can stay in the caller's tree and
  // appears once one is passed.
  if (!report) return null;
  const { shift } = report;
  // A shift without a recorded count is reckoned as 0, so the difference is then the whole
  // expected amount, as a shortage.
  const counted = shift.actual_cash ?? 0;
  const difference = counted - report.expectedCash;
  // With 20000 expected and 19500 counted, the difference is -500 and the text `short_by`. At 0
  // the text is `balanced` and this value goes unused.
  const off = difference > 0 ? 'over_by' : 'short_by';

  // The figures by method include cash here, unlike the summary of the register sheet, which
  // leaves it out. Both footer buttons carry `data-no-print`, as the sheet itself can be printed.
  return (
    <Modal
      touch
      title={t('pos.shift_closed.title', { id: String(shift.id) })}
      description={t('pos.shift_closed.description')}
      onClose={onClose}
      footer={
        <>
          <Button type="button" icon={Printer} data-no-print onClick={onPrint}>
            {t('pos.shift_closed.print')}
          </Button>
          <Button
            type="button"
            variant="primary"
            className="sheet-main-action"
            data-no-print
            disabled={busy}
            onClick={onFinish}
          >
            {t('pos.shift_closed.sign_out')}
          </Button>
        </>
      }
    >
      <Report>
        <DrawerDifference difference={difference}>
          {t(`pos.shift_closed.${difference ? off : 'balanced'}`)}
        </DrawerDifference>
        <Figures
          rows={[
            { label: t('pos.shift_closed.opened'), value: relative(shift.opened_at) },
            { label: t('pos.shift_closed.sales'), value: number(report.sales.count) },
            { label: t('pos.shift_closed.takings'), value: money(takingsOf(report)) },
            { label: t('pos.shift_closed.opening_float'), value: money(shift.opening_float) },
            { label: t('pos.shift_closed.cash_sales'), value: money(report.cashSales) },
            { label: t('pos.shift_closed.cash_in'), value: money(report.cashIn) },
            { label: t('pos.shift_closed.cash_out'), value: money(-report.cashOut) },
            // Without it the rows above would not add up to the expected cash.
            report.refunds !== 0 && {
              label: t('pos.register.row.cash_refunds'),
              value: money(-report.refunds),
            },
            { label: t('pos.shift_closed.expected'), value: money(report.expectedCash), emphasis: 'strong' },
            { label: t('pos.shift_closed.counted'), value: money(counted), emphasis: 'strong' },
          ]}
        />
        <ForeignCash report={report} />
        {report.byMethod.length > 0 && (
          <Figures
            rows={report.byMethod.map(({ name, count, amount }) => ({
              label: t('pos.shift_closed.method_count', { method: name, count }),
              value: money(amount),
            }))}
          />
        )}
        <ShiftBreakdown report={report} movements />
      </Report>
    </Modal>
  );
}
