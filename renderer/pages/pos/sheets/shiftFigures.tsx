import type { ShiftReport } from '../../../../main/services/cash/records.ts';
import { money } from '../../../core/formatting.ts';
import { classes } from '../../../kit/index.ts';
import './sheets.css';

export const takingsOf = (report: ShiftReport): number =>
  report.byMethod.reduce((sum, method) => sum + method.amount, 0);

type DifferenceProps = {
  /** Counted less expected cash; null before anything is counted. */
  difference: number | null;
  children: string;
};

/** How the count compares with what the drawer should hold. */
export function DrawerDifference({ difference, children }: DifferenceProps) {
  return (
    <p
      role="status"
      className={classes('drawer-difference', difference !== null && (difference ? 'warn' : 'ok'))}
    >
      {children}
      {difference ? <strong className="num">{money(Math.abs(difference))}</strong> : null}
    </p>
  );
}
