/*
 * Stacks the payroll runs above the panels for piece rates and adjustments; each part loads and
 * saves for itself.
 */
import { Adjustments } from '../../features/payroll/index.ts';
import { Columns } from '../../kit/index.ts';
import { Payroll } from './Payroll.tsx';
import { PieceRates } from './PieceRates.tsx';
import './workers.css';

export function Pay() {
  return (
    <>
      <Payroll />
      <Columns least={460} className="pay-panels">
        <PieceRates />
        <Adjustments />
      </Columns>
    </>
  );
}
