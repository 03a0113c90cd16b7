/** The vocabulary of payroll, in the order of its menus. */

export const COMPONENT_KINDS = ['earning', 'benefit', 'deduction'] as const;
export type ComponentKind = (typeof COMPONENT_KINDS)[number];

/** A percentage is stored in hundredths: 25 % is 2500. */
export const COMPONENT_CALCS = ['fixed', 'percent_of_basic'] as const;
export type ComponentCalc = (typeof COMPONENT_CALCS)[number];

export const ADJUSTMENT_KINDS = ['advance', 'loan', 'deduction', 'bonus'] as const;
export type AdjustmentKind = (typeof ADJUSTMENT_KINDS)[number];

export const REMITTANCE_KINDS = ['paye', 'pension', 'nhf', 'health'] as const;
export type RemittanceKind = (typeof REMITTANCE_KINDS)[number];

export const PAID_FROM = ['bank', 'cash'] as const;
export type PaidFrom = (typeof PAID_FROM)[number];
