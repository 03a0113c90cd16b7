import type { PayrollRules } from '../../../../shared/hr/payroll/rules.ts';
import type { ServiceContext } from '../../../context.ts';
import { moduleEnabled } from '../../settings/modules.ts';
import { taxRulesOn } from '../settings.ts';

/** Tax, contributions, pay components and unpaid leave apply only with the HR module. */
export function statutoryOn(ctx: ServiceContext): boolean {
  return moduleEnabled(ctx.db, 'hr_payroll');
}

/** Those by which a payroll is worked out that ends on a day. */
export function rulesInForce(ctx: ServiceContext, day: string): PayrollRules | null {
  return statutoryOn(ctx) ? taxRulesOn(ctx, day) : null;
}
