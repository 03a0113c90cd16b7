import type { PayrollRules } from '../../../../shared/hr/payroll/rules.ts';
import type { ServiceContext } from '../../../context.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import { hrSettingsWithRules } from '../settings.ts';

/** Tax, contributions, pay components and unpaid leave apply only with the HR module. */
export function statutoryOn(ctx: ServiceContext): boolean {
  return moduleEnabled(ctx.db, 'hr_payroll');
}

/** Those of today: unlike working hours, tax rules have no first day. */
export function rulesInForce(ctx: ServiceContext): PayrollRules | null {
  return statutoryOn(ctx) ? hrSettingsWithRules(ctx).rules : null;
}
