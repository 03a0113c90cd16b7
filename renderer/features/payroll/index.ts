/** What the Payroll page and the workshop's pay tab share. */

export { PeriodWarnings } from './PeriodWarnings.tsx';
