/*
 * Lays out the report of a shift: its cash figures, the takings by payment method and the cash
 * movements, with a card of facts beside them. The whole view is drawn from the one report it is
 * handed, and it fetches and changes nothing itself. The sums arrive ready made; what is worked
 * out here is the signed amount of each movement and the time that the shift has been open.
 */
import type { ShiftReport } from '../../../main/services/cash/records.ts';
import { shiftDurationIn } from '../../../shared/durations.ts';
import { dateTime, dotted, money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useLive } from '../../core/queries.ts';
import { storedText } from '../../core/refusals.ts';
import { ExpectedCash, movedAmount } from '../../features/cash/index.ts';
import { Badge, Card, CardHeader, Columns, Facts, Stack, Stat } from '../../kit/index.ts';
import { movementKindLabel } from './movementKindLabel.ts';

/** What the open shift's drawer should hold, and how it came to that. */
export function CurrentShift({ report }: { report: ShiftReport }) {
  // Both lists below show a line of text when they are empty, so their cards are never left with
  // just a title. Payment methods are keyed by their position, movements by their id.
  const { t } = useT();
  return (
    <div className="current-shift">
      <Stack>
        <Columns least={150}>
          <Stat label={t('sales.cash.stat.opening_float')} value={money(report.shift.opening_float)} />
          <Stat label={t('sales.cash.stat.cash_sales')} value={money(report.cashSales)} />
          <ExpectedCash label={t('sales.cash.stat.expected')} report={report} />
        </Columns>

        <Card padded={false}>
          <CardHeader title={t('sales.cash.by_method.title')} />
          {report.byMethod.length === 0 && <p className="shift-nothing">{t('sales.cash.by_method.empty')}</p>}
          {report.byMethod.map(({ name, count, amount }, place) => (
            <div key={place} className="shift-row">
              <span className="shift-row-text">{name}</span>
              <span className="muted">{t('sales.cash.by_method.count', { count })}</span>
              <span className="num">{money(amount)}</span>
            </div>
          ))}
        </Card>

        <Card padded={false}>
          <CardHeader title={t('sales.cash.movements.title')} />
          {report.movements.length === 0 && (
            <p className="shift-nothing">{t('sales.cash.movements.empty')}</p>
          )}
          {report.movements.map((movement) => (
            <MovementRow key={movement.id} movement={movement} />
          ))}
        </Card>
      </Stack>
      <ShiftFacts report={report} />
    </div>
  );
}

/**
 * One line of the movements card: time, kind, reason with the person, and signed amount. The type
 * is taken from the report's own list, so it follows any change to the record there.
 */
function MovementRow({ movement }: { movement: ShiftReport['movements'][number] }) {
  const { created_at, kind, reason, moved_by } = movement;
  const translator = useT();
  // The amount shown comes from movedAmount and not straight from the record, because both the
  // sign and the colour below depend on it: above zero is marked ok, anything else bad.
  const moved = movedAmount(movement);
  // Reason and person are joined by dotted. When that leaves no text, a dash fills the place.
  return (
    <div className="shift-row">
      <span className="muted shift-row-time">{dateTime(created_at)}</span>
      <span className="shift-row-kind">
        <Badge>{movementKindLabel(translator, kind)}</Badge>
      </span>
      <span className="shift-row-text">{dotted(reason && storedText(reason), moved_by) || '—'}</span>
      <span className="num" data-tone={moved > 0 ? 'ok' : 'bad'}>
        {money(moved, { sign: true })}
      </span>
    </div>
  );
}

/**
 * Kept apart from CurrentShift so that the clock belongs to this card: its ticks redraw the facts
 * and not the lists beside them.
 */
function ShiftFacts({ report }: { report: ShiftReport }) {
  const translator = useT();
  const { t } = translator;
  const { shift, sales, voided } = report;
  // Only the clock: it keeps "Open for" going while nothing is sold.
  const now = useLive(() => {}, { onChange: false });
  // The null handed to shiftDurationIn stands where a closed shift has its closing time, so the
  // duration runs up to now. The voided fact is false when nothing was voided, and otherwise joins
  // count and total, as in "2 · " followed by the money.
  return (
    <Card>
      <CardHeader title={t('sales.cash.this_shift.title')} />
      <Facts
        items={[
          { label: t('sales.cash.this_shift.cashier'), value: shift.cashier_name ?? '—' },
          { label: t('sales.cash.this_shift.opened'), value: dateTime(shift.opened_at) },
          {
            label: t('sales.cash.this_shift.open_for'),
            value: shiftDurationIn(translator, shift.opened_at, null, now),
          },
          { label: t('sales.cash.this_shift.transactions'), value: number(sales.count) },
          { label: t('sales.cash.this_shift.sales_total'), value: money(sales.total) },
          { label: t('sales.cash.this_shift.discounts'), value: money(sales.discounts) },
          { label: t('sales.cash.this_shift.refunds'), value: money(report.refunds) },
          { label: t('sales.cash.movement_kind.cash_in'), value: money(report.cashIn) },
          { label: t('sales.cash.movement_kind.cash_out'), value: money(report.cashOut) },
          {
            label: t('sales.cash.this_shift.voided'),
            value: voided.count > 0 && `${number(voided.count)} · ${money(voided.total)}`,
          },
        ]}
      />
    </Card>
  );
}
