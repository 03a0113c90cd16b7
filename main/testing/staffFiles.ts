/*
 * Plays random days in which lists of staff are imported and people are changed by hand. Beside
 * each action the class notes in `pay` and `left` what should now hold, and `afterStep` compares
 * those notes with the employees that the shop reports. Steps by hand look somebody up through
 * `oneOf` and answer false when nobody fits, so they need `bring` to have put people into `pay`
 * first.
 */
import { splitCsv } from '../../shared/parseCsv.ts';
import { foldCase } from '../platform/importRows.ts';
import { hire, openHrShop } from './hr.ts';
import { RandomDays } from './randomDays.ts';

/**
 * `pay` says which kind of pay somebody gets, not how much. The amounts are in `StaffFiles.pay`.
 */
type Person = {
  full_name: string;
  employee_no: string;
  email: string;
  bank_account_no: string;
  pay: 'monthly_salary' | 'hourly_rate';
};
/**
 * The one `pay` field becomes two columns, and a row fills just the one that the person is paid
 * by.
 */
type Column = keyof Omit<Person, 'pay'> | Person['pay'] | 'status';

const person = (
  full_name: string,
  employee_no: string,
  email: string,
  bank_account_no: string,
  pay: Person['pay'] = 'monthly_salary',
): Person => ({ full_name, employee_no, email, bank_account_no, pay });

/** Several read the shop's own mailbox, and two have one name. */
const STAFF = [
  person('Ann Obi', '0012', 'info@shop.test', '0123456789'),
  person('Bob Ade', '0013', 'info@shop.test', '0000000002'),
  person('José Díaz', '', 'jose@shop.test', '3'),
  person('John Obi', '7', 'john@shop.test', '4'),
  person('John Obi', '8', '', '5'),
  person('Cem', 'A1', 'info@shop.test', '0006', 'hourly_rate'),
  person('Dan', 'A01', '', '7'),
  person('王芳', '', '', '08', 'hourly_rate'),
  person('Eve', '', 'INFO@shop.test', '9'),
  person('Flo', '123456', '', '10'),
];

/**
 * A shop that gets lists of its staff, each with other people and columns, and written in another way. Meanwhile people get
 * another pay or name by hand, leave and come back.
 */
export class StaffFiles extends RandomDays {
  readonly shop = openHrShop();
  /**
   * Copies, because `marry` changes names and another run must start from the names above.
   */
  readonly staff = STAFF.map((one) => ({ ...one }));
  /**
   * In whole units of the currency. The key is the person object itself, which keeps the two
   * namesakes apart and lets an entry outlive a change of name.
   */
  readonly pay = new Map<Person, number>();
  readonly left = new Set<Person>();

  async open() {}

  step() {
    return this.takeOneOf([this.bring, this.bring, this.change, this.marry, this.leave, this.comeBack]);
  }

  async known() {
    const employees = await this.shop.call('hr.employees', { include_left: true });
    // Users without an employee number are passed over. Whoever a list brought in must therefore
    // have been given one, even Eve, whose own is empty, or `afterStep` misses a line.
    return employees.filter(({ employee_no }) => employee_no);
  }

  override async afterStep() {
    // The shop keeps pay in hundredths: 25000 is compared as 250. Somebody employed twice gives a
    // second line, which no note matches.
    const paid = (await this.known()).map(
      ({ full_name, status, monthly_salary, hourly_rate }) =>
        `${foldCase(full_name)} ${(monthly_salary || hourly_rate)! / 100}${status === 'left' ? ' left' : ''}`,
    );
    const expected = [...this.pay].map(
      ([one, pay]) => `${foldCase(one.full_name)} ${pay}${this.left.has(one) ? ' left' : ''}`,
    );
    if (paid.sort().join() !== expected.sort().join()) this.say(`${paid} are paid, not ${expected}`);
  }

  /** Somebody whom the program knows, and whose name is no other's. */
  async oneOf(isMeant: (one: Person) => boolean) {
    // Employees are found by name alone, so the namesakes can't be meant here. Case is ignored
    // below because a list may have brought the name in capitals.
    const one = this.any([...this.pay.keys()].filter((one) => one.full_name !== 'John Obi' && isMeant(one)));
    const employees = one ? await this.known() : [];
    const found = employees.find(({ full_name }) => foldCase(full_name) === foldCase(one!.full_name));
    if (one && !found) this.say(`${one.full_name} isn't known`);
    return one && found && { one, user_id: found.user_id };
  }

  async change() {
    const found = await this.oneOf(() => true);
    if (!found) return false;
    const pay = this.random.whole(1, 9999);
    await hire(this.shop, { user_id: found.user_id, [found.one.pay]: pay * 100 });
    this.pay.set(found.one, pay);
  }

  async marry() {
    // A hyphen marks those already renamed, so each person gets one new name at most.
    const found = await this.oneOf(({ full_name }) => !full_name.includes('-'));
    if (!found) return false;
    // The employee was looked up by the old name before this. Later lists carry the new one, which
    // has to lead to the same employee.
    found.one.full_name += `-${this.any(['Bello', 'Cole', 'Obi'])}`;
    await hire(this.shop, { user_id: found.user_id, full_name: found.one.full_name });
  }

  async leave() {
    const found = await this.oneOf((one) => !this.left.has(one));
    if (!found) return false;
    await this.shop.call('hr.offboard', {
      user_id: found.user_id,
      end_date: this.day,
      reason: 'resigned',
    });
    // The entry in `pay` stays, as somebody who left is still expected with their last pay.
    this.left.add(found.one);
  }

  async comeBack() {
    const found = await this.oneOf((one) => this.left.has(one));
    if (!found) return false;
    await this.shop.call('hr.rehire', { user_id: found.user_id, start_date: this.day });
    this.left.delete(found.one);
  }

  async bring() {
    const extra = (['employee_no', 'email', 'bank_account_no', 'status'] as const).filter(() =>
      this.chance(0.5),
    );
    const columns: Column[] = ['full_name', 'monthly_salary', 'hourly_rate', ...extra];
    const [cut, capitals] = [this.chance(0.4), this.chance(0.2)];
    // One way of writing an empty cell for the whole list. None of them may be taken for a real
    // number, address or account that several people have in common.
    const nothing = this.any(['', '-', 'N/A', '#N/A', '0'])!;
    // Without their numbers nobody could tell the namesakes apart.
    const listed = this.staff.filter(
      (one) => this.chance(0.5) && (extra.includes('employee_no') || one.full_name !== 'John Obi'),
    );
    const lines = listed.map((one) => {
      const pay = this.random.whole(1, 9999);
      // A row marked as resigned leaves the noted pay alone: with 300 noted and 500 in the row,
      // 300 is still expected. Without the status column the same person gets the 500 and remains
      // among those who left.
      const isGone = this.left.has(one) && extra.includes('status');
      if (!isGone) this.pay.set(one, pay);
      return columns.map((column) => {
        if (column === 'status') return isGone ? 'Resigned' : 'Active';
        if (column === 'monthly_salary' || column === 'hourly_rate')
          return column === one.pay ? String(pay) : '';
        if (column === 'full_name') return capitals ? one.full_name.toUpperCase() : one.full_name;
        const text = one[column] || nothing;
        // Drops leading zeros as a spreadsheet does: 0012 becomes 12, while A01 stays. The import
        // must still find the same person.
        return cut && /^\d+$/.test(text) ? String(Number(text)) : text;
      });
    });
    const text = [columns, ...lines].map((cells) => cells.join(';')).join('\n');
    // Logged before the import, so that the list can be read even if the call throws.
    this.log.push(text);
    const [headers = [], ...rows] = splitCsv(text);
    const { problems } = await this.shop.call('hr.import', { headers, rows });
    if (problems.length > 0) this.say(JSON.stringify(problems));
  }
}
