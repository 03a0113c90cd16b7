/*
 * Imports one sheet on two computers before they hear of each other, then syncs and counts:
 * people, departments and openings must each be there once.
 */
import { expect, test } from 'vitest';
import { openTwoComputers } from '../../../testing/twoComputers.ts';
import { updateSettings } from '../../settings/settings.ts';

test('the staff that two computers import apart are on the payroll once', async () => {
  const { computers, business, afterSync } = await openTwoComputers();
  for (const shop of computers) updateSettings(shop.ctx(), { modules: { hr_payroll: true } });
  await business.settle();
  const file = {
    headers: ['full_name', 'employee_no', 'monthly_salary', 'department', 'ytd_gross'],
    rows: [
      ['Ada Obi', 'A1', '100', 'Sales', '50'],
      ['王芳', '', '200', 'Bar', '60'],
    ],
  };
  for (const shop of computers) await shop.call('hr.import', file);
  const staff = await afterSync(`
    SELECT COUNT(*) AS people, SUM(monthly_salary) AS pay, (SELECT COUNT(*) FROM departments) AS departments,
      (SELECT SUM(gross) FROM payroll_openings WHERE deleted_at IS NULL) AS paid
    FROM worker_profiles WHERE deleted_at IS NULL`);
  // Amounts are stored in hundredths: 100 + 200 gives 30_000 and 50 + 60 gives 11_000. Twice as
  // much would mean that the two imports stayed separate records.
  expect({ ...staff }).toEqual({ people: 2, pay: 30_000, departments: 2, paid: 11_000 });
  await business.close();
});
