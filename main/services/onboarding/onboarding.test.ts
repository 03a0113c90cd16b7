/*
 * Tests both ways to set a business up, from the wizard's answers and from books that the tills
 * have sent, and the symbol that a currency gets. Each test has a new database, seeded for a
 * general business, and a context without a user, as there is no account before set-up. Most
 * checks read the tables with plain SQL or look at the saved settings, so they cover what was
 * stored and not just what a call returned.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { pointsEarned, pointsValue } from '../../../shared/customers/loyalty.ts';
import type { ServiceContext } from '../../context.ts';
import { seedDatabase } from '../../db/seeds/index.ts';
import type { OnboardingInput } from '../../ipc/schemas/onboarding.ts';
import { asOwner, openEmptyDatabase } from '../../testing/database.ts';
import { getSettings } from '../settings/settings.ts';
import { verifySecret } from '../users/secrets.ts';
import { completeFromSyncedBooks } from './completeFromSyncedBooks.ts';
import { completeOnboarding } from './completeOnboarding.ts';
import { symbolFor } from './currencySymbols.ts';

/**
 * Both are replaced before each test, so helpers must read them when they are called and not keep
 * a copy.
 */
let database: ReturnType<typeof openEmptyDatabase>;
let nobody: ServiceContext;

beforeEach(() => {
  database = openEmptyDatabase();
  seedDatabase(database.db, 'general');
  nobody = asOwner(database.db, { user: null });
});

afterEach(() => database.close());

/**
 * The smallest set of answers: no tax rate, language, modules or branch, so a test names just what
 * it is about. `changed` comes last and wins.
 */
const answers = (changed: Partial<OnboardingInput> = {}): OnboardingInput => ({
  business_name: 'Corner Shop',
  business_type: 'retail',
  currency: 'NGN',
  admin: { full_name: 'Ada Owner', username: 'ada', password: 'open sesame', pin: '4071' },
  ...changed,
});

const rows = (sql: string) => database.db.prepare(sql).all();

describe('the set-up wizard', () => {
  it('makes a business with a branch, its store and an owner who can sign in', async () => {
    // The empty name has to fall back to 'Main Branch', and the lower-case code has to come out in
    // capitals, in the store's code too.
    const { user_id, branch_id } = completeOnboarding(
      nobody,
      answers({ branch_name: '', branch_code: 'west' }),
    );
    expect(rows('SELECT code, name, is_default FROM branches')).toEqual([
      { code: 'WEST', name: 'Main Branch', is_default: 1 },
    ]);
    expect(rows('SELECT code, name, purpose, branch_id FROM warehouses')).toEqual([
      { code: 'WEST-STORE', name: 'Main Store', purpose: 'selling', branch_id },
    ]);
    const [owner] = rows('SELECT * FROM users');
    expect(owner).toMatchObject({ id: user_id, username: 'ada', is_active: 1 });
    // The stored values are hashes, so they are checked with verifySecret and not compared as
    // text.
    expect(await verifySecret('open sesame', String(owner?.password_hash))).toBe(true);
    expect(await verifySecret('4071', String(owner?.pin_hash))).toBe(true);
    expect(getSettings(database.db)).toMatchObject({
      onboarded: true,
      business_name: 'Corner Shop',
      currency_symbol: '₦',
      default_tax_rate_id: null,
    });
    // The context has no user, yet the entry carries the owner's name: it is written with a
    // context made for the new account.
    expect(rows('SELECT user_id, user_name, action FROM audit_logs')).toEqual([
      { user_id, user_name: 'Ada Owner', action: 'setup.completed' },
    ]);
  });

  // Totals are in minor units. 250_00 is 250 dollars at 1 point each, 25_000 shillings earn 0.01
  // each, and 25_000 is 25 dinars of three decimals at 10 each. All three give 250 points, worth
  // 250 minor units, a hundredth of the total. The doubled sign in the title prints a single one.
  it.each([
    ['USD', 250_00],
    ['UGX', 25_000],
    ['TND', 25_000],
  ])('gives 1 %% of a sale in %s back as points', (currency, total) => {
    completeOnboarding(nobody, answers({ currency }));
    const { loyalty, decimal_places } = getSettings(database.db);
    expect(loyalty.enabled).toBe(true);
    const points = pointsEarned(total, loyalty.points_per_currency_unit, decimal_places);
    expect(pointsValue(points, loyalty.redemption_value)).toBe(total / 100);
  });

  it("names the lists that a shop starts with in the shop's language", () => {
    completeOnboarding(nobody, answers({ language: 'es' }));
    const names = (table: string) => rows(`SELECT name FROM ${table} ORDER BY id`).map(({ name }) => name);
    expect(names('payment_methods').slice(0, 4)).toEqual([
      'Pagado en apartado',
      'Pagado como anticipo',
      'Efectivo',
      'Tarjeta',
    ]);
    expect(names('expense_categories')).toContain('Teléfono e Internet');
    expect(rows('SELECT name, abbreviation FROM units LIMIT 2')).toEqual([
      { name: 'Pieza', abbreviation: 'pza' },
      { name: 'Kilogramo', abbreviation: 'kg' },
    ]);
    expect(names('leave_types')).toContain('Licencia por enfermedad');
    expect(names('pay_components')).toContain('Decimotercer sueldo');
    // The seeded books hold one customer, the walk-in one, so renaming every row of that table is
    // right.
    expect(names('customers')).toEqual(['De mostrador']);
  });

  it('happens once, and leaves nothing of a set-up that fails', () => {
    // The role is the last thing stored for the owner, so the organisation, branch, store and user
    // are already written when this trigger aborts. Empty tables afterwards show that the
    // transaction took them back.
    database.db.exec(
      `CREATE TRIGGER full BEFORE INSERT ON user_roles BEGIN SELECT RAISE(ABORT, 'disk full'); END`,
    );
    expect(() => completeOnboarding(nobody, answers())).toThrow('disk full');
    expect([...rows('SELECT 1 FROM organizations'), ...rows('SELECT 1 FROM users')]).toEqual([]);
    expect(getSettings(database.db).onboarded).toBe(false);

    // The failed attempt must not block the next: the same answers go through once the trigger is
    // gone, and only then does a further call count as a second set-up.
    database.db.exec('DROP TRIGGER full');
    completeOnboarding(nobody, answers());
    expect(() => completeOnboarding(nobody, answers())).toThrow('Setup has already been completed');
    expect(rows('SELECT 1 FROM organizations')).toHaveLength(1);
  });

  // 7.5 finds a seeded rate, 12.5 has to be added, and 0 leaves the seeded rates alone.
  it.each([
    { rate: 7.5, name: 'VAT 7.5%', hidden: ['VAT 15%'] },
    { rate: 12.5, name: 'Tax 12.5%', hidden: ['VAT 7.5%', 'VAT 15%'] },
    { rate: 0, name: 'No Tax', hidden: [] },
  ])('makes $name the one default tax for a rate of $rate', ({ rate, name, hidden }) => {
    completeOnboarding(nobody, answers({ tax_rate: rate }));
    const defaults = rows('SELECT id, name FROM tax_rates WHERE is_default = 1');
    expect(defaults).toEqual([{ id: expect.any(Number), name }]);
    // With 0 no rate is chosen, so the setting stays null, although 'No Tax' is the default row in
    // the table.
    expect(getSettings(database.db).default_tax_rate_id).toBe(rate === 0 ? null : defaults[0]?.id);
    // These are the rates that were switched off, in spite of the variable's name.
    const offered = rows('SELECT name FROM tax_rates WHERE is_active = 0 ORDER BY id');
    expect(offered.map((row) => row.name)).toEqual(hidden);
  });

  it('adds modules that the trade can use and switches none off', () => {
    // The three answers are one case each: a module to add, a false that must change nothing, and
    // a module that does not suit a retail shop.
    completeOnboarding(nobody, answers({ modules: { accounting: true, inventory: false, laundry: true } }));
    expect(getSettings(database.db).modules).toMatchObject({
      accounting: true,
      inventory: true,
      laundry: false,
    });
  });

  it('gives a fashion house the workshops and roles that its work needs', () => {
    completeOnboarding(
      nobody,
      answers({ business_type: 'fashion_design', fashion: { subtypes: ['bespoke'], unit: 'cm' } }),
    );
    const { modules, fashion } = getSettings(database.db);
    expect(modules).toMatchObject({ atelier: true, production: false });
    // The deposit was not among the answers, so the 50 comes from the defaults of the settings.
    expect(fashion).toMatchObject({ subtypes: ['bespoke'], unit: 'cm', deposit_percent: 50 });
    expect(rows(`SELECT 1 FROM roles WHERE code = 'tailor'`)).toHaveLength(1);
  });
});

describe('a computer set up from the books that the tills sent', () => {
  // Splits one text into the columns and the values of an INSERT: "id = 1, code = 'MAIN'" gives
  // "id, code" and "1, 'MAIN'". A value must not contain a comma, or the first pattern would stop
  // inside it.
  const arrive = (table: string, columns: string) =>
    database.db.exec(
      `INSERT INTO ${table} (uuid, created_at, updated_at, ${columns.replaceAll(/ = [^,]+/g, '')})
       VALUES ('${table}-1', '', '', ${columns.replaceAll(/\w+ = /g, '')})`,
    );

  it('says what has not arrived yet, then takes the business as it is', () => {
    // The hint fills what the books lack: 'kiosk' is no known trade, so 'pharmacy' is taken, and
    // 'ngn' is stored in capitals.
    const hint = { business_type: 'pharmacy', currency: 'ngn' };
    // Called again after each arrival. A refused attempt must leave the set-up open, or the next
    // one could not get further.
    const attempt = () => completeFromSyncedBooks(nobody, hint);
    expect(attempt).toThrow('No business has come in from the tills yet');
    arrive('organizations', `id = 1, name = ' Corner Shop ', business_type = 'kiosk'`);
    expect(attempt).toThrow('No branch has come in from the tills yet');
    arrive('branches', `id = 1, organization_id = 1, code = 'MAIN', name = 'Main'`);
    expect(attempt).toThrow('No administrator of the business has come in from the tills yet');
    arrive('users', `id = 5, username = 'ada', full_name = 'Ada'`);
    database.db.exec(`INSERT INTO user_roles SELECT 5, id FROM roles WHERE code = 'super_admin'`);
    expect(attempt()).toEqual({ business_name: 'Corner Shop', business_type: 'pharmacy', currency: 'NGN' });
    expect(getSettings(database.db)).toMatchObject({ onboarded: true, currency_symbol: '₦' });
    expect(attempt).toThrow('Setup has already been completed');
  });
});

it('writes a currency without a symbol of its own by its code', () => {
  // The look-up minds capitals, so 'usd' finds no '$' and is written as it stands, with a blank
  // after it.
  expect(['JPY', 'XYZ', 'usd'].map(symbolFor)).toEqual(['¥', 'XYZ ', 'usd ']);
});
