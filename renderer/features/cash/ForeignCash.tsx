import type { ShiftReport } from '../../../main/services/cash/records.ts';
import { money, moneyInput } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { BreakdownLine, BreakdownSection } from './ShiftBreakdown.tsx';

/** What lies in the drawer in other currencies, and what it counts for in the expected cash. */
export function ForeignCash({
  report: { foreignCash },
  counting,
}: {
  report: ShiftReport;
  /** While the drawer is counted. */
  counting?: boolean;
}) {
  const { t } = useT();
  if (foreignCash.length === 0) return null;
  return (
    <BreakdownSection
      title={t('pos.shift_breakdown.foreign_cash')}
      note={counting ? t('pos.shift_breakdown.foreign_cash_counts') : undefined}
    >
      {foreignCash.map(({ currency, amount, worth }) => (
        <BreakdownLine key={currency} label={`${currency} ${moneyInput(amount)}`} value={money(worth)} />
      ))}
    </BreakdownSection>
  );
}
