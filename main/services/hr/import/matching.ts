import { msg } from '../../../../shared/i18n/descriptor.ts';
import { kept } from '../../../../shared/i18n/kept.ts';
import type { ServiceContext } from '../../../context.ts';
import { invalid } from '../../../errors.ts';
import { foldCase, withoutZeros, wordsOf } from '../../../platform/importRows.ts';
import type { Cells } from './sheet.ts';

type Keys = Pick<Cells, 'employee_no' | 'email'>;
type Named = Keys & Pick<Cells, 'full_name'>;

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
  /** The numbers and e-mails that the sheet gives to several people, such as "info@shop.com". */
  readonly #shared = new Set<string>();

  constructor(ctx: ServiceContext, sheet: readonly Cells[]) {
    const people = ctx.db
      .prepare<KnownPerson>(
        `SELECT u.id, w.employee_no, u.email, u.phone, u.full_name
         FROM users u LEFT JOIN worker_profiles w ON w.user_id = u.id AND w.deleted_at IS NULL
         WHERE u.deleted_at IS NULL AND substr(u.username, 1, 2) <> '__' ORDER BY u.id`,
      )
      .all();
    for (const person of people) this.#add(person);
    const holders = new Map<string, string>();
    for (const cells of sheet) {
      const holder = foldCase(`${cells.full_name} ${cells.employee_no}`);
      for (const key of codesOf(cells))
        if (kept(holders, key, () => holder) !== holder) this.#shared.add(key);
    }
    // Before the first row, so that a namesake cannot take somebody whose own row comes further down.
    for (const cells of sheet) {
      const person = this.#findByKeys(cells);
      if (person) person.listedAs ??= cells;
    }
  }

  find(cells: Cells): KnownPerson | undefined {
    const { employee_no = '', full_name = '' } = cells;
    const isFree = ({ listedAs }: KnownPerson) => !listedAs || !isSomebodyElse(listedAs, cells);
    const numbered = this.#having('cut number', withoutZeros(employee_no), cells).filter(isFree);
    const found =
      this.#findByKeys(cells) ??
      numbered.find((person) => isNamedLike(person, full_name)) ??
      this.#having('name', full_name, cells).find((person) => isFree(person) && !isNamesake(person, cells));
    const [other] = numbered;
    if (found || !other) return found;
    // The new colleague 12 is not 0012, unless they changed their name.
    const [known, theirs] = [other.full_name, other.employee_no ?? ''];
    const params = { name: full_name, number: employee_no, known, theirs };
    throw invalid(msg('errors.hr.import_number_of_other', params));
  }

  /** Notes what a row stored, for the rows after it. */
  remember(matched: KnownPerson | undefined, stored: KnownPerson, cells: Cells): void {
    for (const key of matched ? keysOf(matched) : []) {
      this.#index.set(key, this.#index.get(key)?.filter((person) => person !== matched) ?? []);
    }
    this.#add({ ...stored, listedAs: { ...matched?.listedAs, ...cells } });
  }

  #findByKeys(cells: Named): KnownPerson | undefined {
    return (
      this.#having('number', cells.employee_no, cells)[0] ?? this.#having('email', cells.email, cells)[0]
    );
  }

  /** The people with this number, e-mail or name. A number or e-mail of several people tells them apart by name only. */
  #having(kind: KeyKind, text: string | undefined, cells: Named): KnownPerson[] {
    const key = keyOf(kind, text ?? '');
    const people = (text && this.#index.get(key)) || [];
    if (people.length < 2 && !this.#shared.has(key))
      return kind === 'email' ? people.filter((person) => !this.#readsSameMail(person, cells)) : people;
    const name = foldCase(cells.full_name ?? '');
    return people.filter((person) => foldCase(person.full_name) === name && !isNamesake(person, cells));
  }

  /** Also relatives may share a mailbox: whoever is known by name is no other. */
  #readsSameMail(person: KnownPerson, cells: Named): boolean {
    const name = cells.full_name ?? '';
    const isKnown =
      foldCase(person.full_name) !== foldCase(name) && this.#index.get(keyOf('name', name))?.length;
    return Boolean(isKnown) || readsSameMail(person, cells);
  }

  #add(person: KnownPerson): void {
    for (const key of keysOf(person)) this.#index.set(key, [...(this.#index.get(key) ?? []), person]);
  }
}

type KeyKind = 'number' | 'cut number' | 'email' | 'name';

function keyOf(kind: KeyKind, text: string): string {
  return `${kind} ${foldCase(text)}`;
}

function keysOf(person: KnownPerson): string[] {
  return [keyOf('name', person.full_name), ...codesOf(person)];
}

function codesOf({ employee_no, email }: { [key in keyof Keys]?: string | null }): string[] {
  const keys = email ? [keyOf('email', email)] : [];
  if (employee_no) keys.push(keyOf('number', employee_no), keyOf('cut number', withoutZeros(employee_no)));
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

/**
 * Whether a new colleague has the e-mail of somebody whom only this file names. Whoever marries keeps a part of the name, or
 * else the number.
 */
function readsSameMail(person: KnownPerson, { full_name = '', employee_no }: Named): boolean {
  const [known, given] = [person.full_name, full_name].map(foldCase) as [string, string];
  if (known === given) return false;
  const numbers = [person.employee_no, employee_no].map((number) => number && foldCase(withoutZeros(number)));
  if (numbers[0] && numbers[1] && numbers[0] !== numbers[1]) return true;
  return wordsOf(known).isDisjointFrom(wordsOf(given));
}

/** "Bello, Amina" and "Amina Bello-Obi" may both be Amina Bello. */
function isNamedLike(person: KnownPerson, name: string): boolean {
  const [known, given] = [wordsOf(person.full_name), wordsOf(name)];
  return known.isSubsetOf(given) || given.isSubsetOf(known);
}

function isSomebodyElse(one: Keys, other: Keys): boolean {
  const differ = (a?: string, b?: string) => Boolean(a && b && foldCase(a) !== foldCase(b));
  return differ(one.employee_no, other.employee_no) || differ(one.email, other.email);
}
