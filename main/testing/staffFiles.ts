import { splitCsv } from '../../shared/parseCsv.ts';
import { foldCase } from '../platform/importRows.ts';
import { openHrShop } from './hr.ts';
import { RandomDays } from './randomDays.ts';

type Person = { full_name: string; employee_no: string; email: string; bank_account_no: string };
type Column = keyof Person | 'monthly_salary';

const person = (full_name: string, employee_no: string, email: string, bank_account_no: string): Person => ({
  full_name,
  employee_no,
  email,
  bank_account_no,
});

/** Several read the shop's own mailbox, and two have one name. */
const STAFF = [
  person('Ann Obi', '0012', 'info@shop.test', '0123456789'),
  person('Bob Ade', '0013', 'info@shop.test', '0000000002'),
  person('José Díaz', '', 'jose@shop.test', '3'),
  person('John Obi', '7', 'john@shop.test', '4'),
  person('John Obi', '8', '', '5'),
  person('Cem', 'A1', 'info@shop.test', '0006'),
  person('Dan', 'A01', '', '7'),
  person('王芳', '', '', '08'),
  person('Eve', '', 'INFO@shop.test', '9'),
  person('Flo', '123456', '', '10'),
];

/** A shop that gets lists of its staff, each with other people and columns, and written in another way. */
export class StaffFiles extends RandomDays {
  readonly shop = openHrShop();
  readonly salaries = new Map<Person, number>();

  async open() {}

  step() {
    return this.takeOneOf([this.bring]);
  }

  override async afterStep() {
    const employees = (await this.shop.call('hr.employees', {})).filter(({ employee_no }) => employee_no);
    const pay = employees.map((one) => `${foldCase(one.full_name)} ${one.monthly_salary! / 100}`);
    const expected = [...this.salaries].map(([one, salary]) => `${foldCase(one.full_name)} ${salary}`);
    if (pay.sort().join() !== expected.sort().join()) this.say(`${pay} are paid, not ${expected}`);
  }

  async bring() {
    const extra = (['employee_no', 'email', 'bank_account_no'] as const).filter(() => this.chance(0.5));
    const columns: Column[] = ['full_name', 'monthly_salary', ...extra];
    const [cut, capitals] = [this.chance(0.4), this.chance(0.2)];
    const nothing = this.any(['', '-', 'N/A', '#N/A', '0'])!;
    // Without their numbers nobody could tell the namesakes apart.
    const listed = STAFF.filter(
      (one) => this.chance(0.5) && (extra.includes('employee_no') || one.full_name !== 'John Obi'),
    );
    const lines = listed.map((one) => {
      const salary = this.random.whole(1, 9999);
      this.salaries.set(one, salary);
      return columns.map((column) => {
        if (column === 'monthly_salary') return String(salary);
        if (column === 'full_name') return capitals ? one.full_name.toUpperCase() : one.full_name;
        const text = one[column] || nothing;
        return cut && /^\d+$/.test(text) ? String(Number(text)) : text;
      });
    });
    const text = [columns, ...lines].map((cells) => cells.join(';')).join('\n');
    this.log.push(text);
    const [headers = [], ...rows] = splitCsv(text);
    const { problems } = await this.shop.call('hr.import', { headers, rows });
    if (problems.length > 0) this.say(JSON.stringify(problems));
  }
}
