import { z } from 'zod';

import {
  ADJUSTMENT_KINDS,
  COMPONENT_CALCS,
  COMPONENT_KINDS,
  PAID_FROM,
  REMITTANCE_KINDS,
} from '../../../shared/hr/payroll/terms.ts';
import { flag, text } from './hr.ts';
import { calendarDay, drawerCash, empty, id, isoDate, money, optDate, optionalId } from './parts.ts';

const paidFrom = z.enum(PAID_FROM).optional();
const byId = () => z.object({ id });
const range = () => z.object({ from: isoDate, to: isoDate });
const payPeriod = () => z.object({ from: calendarDay, to: calendarDay });
const payslips = () => z.object({ run_id: id, user_id: optionalId });

export const payrollSchemas = {
  'workforce.attendance': range,
  'workforce.adjustments': () => z.object({ user_id: optionalId }).optional(),
  'workforce.addAdjustment': () =>
    z.object({
      user_id: id,
      kind: z.enum(ADJUSTMENT_KINDS),
      amount: money.positive(),
      reason: text(300).nullish(),
      installment: money.positive().nullish(),
      paid_from: paidFrom,
      /** Of an advance or a loan. Today unless an earlier day is given. A drawer pays today. */
      paid_on: calendarDay.nullish(),
      ...drawerCash(),
      corrects_run_id: optionalId,
      is_extra: flag,
      /** The last day of the payroll that is to settle it, if that is over already. A loan waits for the next one. */
      settled_by: calendarDay.optional(),
    }),
  /** Of somebody whom the paid runs had left out, or of those who were in them. Of all unless it is said. */
  'workforce.recordDifferences': () => payPeriod().extend({ left_out: id.or(z.literal(false)).optional() }),
  'workforce.removeAdjustment': byId,
  'workforce.recordRepayment': () =>
    z.object({
      id,
      amount: money.positive(),
      paid_into: z.enum(PAID_FROM),
      paid_on: calendarDay.nullish(),
      ...drawerCash(),
    }),
  'workforce.setInstallment': () => z.object({ id, installment: money.positive() }),
  'workforce.productivity': range,

  'payroll.preview': payPeriod,
  'payroll.runs': () => empty,
  'payroll.run': byId,
  'payroll.create': payPeriod,
  'payroll.warnings': () => payPeriod().extend({ run_id: optionalId }),
  'payroll.post': () =>
    z.object({
      id,
      paid_from: paidFrom,
      /** Today unless an earlier day is given. A drawer pays today. */
      paid_on: calendarDay.nullish(),
      ...drawerCash(),
    }),
  'payroll.discard': byId,
  'payroll.setNewPayStart': () =>
    z.object({ from: calendarDay, people: z.array(z.object({ user_id: id, day: calendarDay })).max(1000) }),
  'payroll.payslip': payslips,

  'payroll.components': () => z.object({ include_inactive: flag }).optional(),
  'payroll.saveComponent': () =>
    z.object({
      id: optionalId,
      name: text(120),
      code: text(40).nullish(),
      kind: z.enum(COMPONENT_KINDS),
      calc: z.enum(COMPONENT_CALCS).optional(),
      default_value: money.min(0).optional(),
      taxable: flag,
      pensionable: flag,
      regular: flag,
      is_active: flag,
    }),
  'payroll.employeeComponents': () => z.object({ user_id: id }),
  'payroll.setEmployeeComponent': () =>
    z.object({
      id: optionalId,
      user_id: id,
      component_id: id,
      value: money.min(0),
      starts_on: optDate,
      ends_on: optDate,
      note: text(200).nullish(),
      remove: flag,
    }),

  'payroll.remittancesDue': () => empty,
  'payroll.remittances': () => empty,
  'payroll.deductionsHeld': () => empty,
  'payroll.remit': () =>
    z.object({
      run_id: id,
      kind: z.enum(REMITTANCE_KINDS),
      amount: money.positive(),
      paid_on: calendarDay,
      paid_from: paidFrom,
      reference: text(120).nullish(),
    }),
  'payroll.removeRemittance': byId,

  'payroll.mySlips': () => empty,
  'payroll.slip': payslips,
  'payroll.slipPdf': payslips,
  'payroll.emailSlips': () => z.object({ run_id: id }),
  'payroll.rulesPreview': () =>
    z.object({ monthly_basic: money.min(0), allowances: money.min(0).optional() }),
};
