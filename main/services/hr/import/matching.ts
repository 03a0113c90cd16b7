import type { ServiceContext } from '../../../context.ts';
import { foldCase, withoutZeros } from '../../../platform/importRows.ts';
import type { Cells } from './sheet.ts';

type Keys = Pick<Cells, 'employee_no' | 'email'>;

export type KnownPerson = {
  id: number;
  employee_no: string | null;
  email: string | null;
  phone: string | null;
  full_name: string;
  /** The number and e-mail under which the sheet lists this person. */
  listedAs?: Keys;
};

/** Finds the person whom a row is about: by employee number, else by e-mail, else by name. */
export class PeopleMatcher {
  readonly #index = new Map<string, KnownPerson[]>();

  constructor(ctx: ServiceContext, sheet: readonly Cells[]) {
    const people = ctx.db
      .prepare<KnownPerson>(
        `SELECT u.id, w.employee_no, u.email, u.phone, u.full_name
         FROM users u LEFT JOIN worker_profiles w ON w.user_id = u.id AND w.deleted_at IS NULL
         WHERE u.deleted_at IS NULL AND substr(u.username, 1, 2) <> '__' ORDER BY u.id`,
      )
      .all();
    for (const person of people) this.#add(person);
    // Before the first row, so that a namesake cannot take somebody whose own row comes further down.
    for (const cells of sheet) {
      const person = this.#findByKeys(cells);
      if (person) person.listedAs ??= cells;
    }
  }

  find(cells: Cells): KnownPerson | undefined {
    const { employee_no, full_name } = cells;
    const alike = [
      ...this.#under('cut number', employee_no && withoutZeros(employee_no)),
      ...this.#under('name', full_name).filter((person) => !isNamesake(person, cells)),
    ];
    return (
      this.#findByKeys(cells) ?? alike.find(({ listedAs }) => !listedAs || !isSomebodyElse(listedAs, cells))
    );
  }

  /** Notes what a row stored, for the rows after it. */
  remember(matched: KnownPerson | undefined, stored: KnownPerson, cells: Cells): void {
    for (const key of matched ? keysOf(matched) : []) {
      this.#index.set(key, this.#index.get(key)?.filter((person) => person !== matched) ?? []);
    }
    this.#add({ ...stored, listedAs: { ...matched?.listedAs, ...cells } });
  }

  #findByKeys({ employee_no, email }: Keys): KnownPerson | undefined {
    return this.#under('number', employee_no)[0] ?? this.#under('email', email)[0];
  }

  #under(kind: KeyKind, text: string | undefined): KnownPerson[] {
    return (text && this.#index.get(keyOf(kind, text))) || [];
  }

  #add(person: KnownPerson): void {
    for (const key of keysOf(person)) this.#index.set(key, [...(this.#index.get(key) ?? []), person]);
  }
}

type KeyKind = 'number' | 'cut number' | 'email' | 'name';

function keyOf(kind: KeyKind, text: string): string {
  return `${kind} ${foldCase(text)}`;
}

function keysOf({ employee_no, email, full_name }: KnownPerson): string[] {
  const keys = [keyOf('name', full_name)];
  if (employee_no) keys.push(keyOf('number', employee_no), keyOf('cut number', withoutZeros(employee_no)));
  if (email) keys.push(keyOf('email', email));
  return keys;
}

/**
 * Whether two people of one name have different numbers of one series, as "A1" and "A7". A number of another series may
 * be the shop's own for whom the program has numbered itself.
 */
function isNamesake(person: KnownPerson, { employee_no }: Keys): boolean {
  if (!person.employee_no || !employee_no) return false;
  const [known, given] = [person.employee_no, employee_no].map((number) => foldCase(withoutZeros(number)));
  const series = (number = '') => number.replace(/\d+/g, '0');
  return known !== given && series(known) === series(given);
}

function isSomebodyElse(one: Keys, other: Keys): boolean {
  const differ = (a?: string, b?: string) => Boolean(a && b && foldCase(a) !== foldCase(b));
  return differ(one.employee_no, other.employee_no) || differ(one.email, other.email);
}
