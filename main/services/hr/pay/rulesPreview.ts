/*
 * Puts a sample basic pay and allowances, taken as monthly and so twelve times a year, through the
 * shared payslip calculation under the saved rules.
 */
import { type PayslipTax, payslipTax } from '../../../../shared/hr/payroll/tax.ts';
import type { ServiceContext } from '../../../context.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { hrSettingsWithRules } from '../settings.ts';

/** What the saved rules take from a sample monthly pay. */
export function rulesPreview(
  ctx: ServiceContext,
  { monthly_basic, allowances = 0 }: ChannelData<'payroll.rulesPreview'>,
): PayslipTax {
  // Both earnings are regular, taxable and pensionable, but just the first is basic.
  const everyMonth = { taxable: true, pensionable: true, regular: true };
  return payslipTax({
    rules: hrSettingsWithRules(ctx).rules,
    periods_per_year: 12,
    earnings: [
      { name: 'Basic', amount: monthly_basic, ...everyMonth, basic: true },
      { name: 'Allowances', amount: allowances, ...everyMonth },
    ],
  });
}
