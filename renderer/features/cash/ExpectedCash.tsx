import type { ShiftReport } from '../../../main/services/cash/records.ts';
import { money } from '../../core/formatting.ts';
import { Stat } from '../../kit/index.ts';

/** What the open shift's drawer should hold. Below zero, more was recorded as taken out than went in. */
export function ExpectedCash({ label, report }: { label: string; report: ShiftReport }) {
  const { expectedCash } = report;
  return <Stat label={label} value={money(expectedCash)} tone={expectedCash < 0 ? 'bad' : 'accent'} />;
}
