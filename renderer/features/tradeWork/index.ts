/** What the screens of the trades (laundry, repairs, the atelier) share. */

export { WorkDeposits } from './WorkDeposits.tsx';
