/** What the Payroll page and the workshop's pay tab share. */

export { Adjustments } from './Adjustments.tsx';
export { nextPeriod } from './nextPeriod.ts';
export { PaidTwice } from './PaidTwice.tsx';
export { PeriodWarnings } from './PeriodWarnings.tsx';
export { payQuestion } from './payQuestion.ts';
export { useWagesPaid } from './useWagesPaid.tsx';
