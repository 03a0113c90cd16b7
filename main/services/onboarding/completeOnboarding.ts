/*
 * Writes the set-up wizard's answers over a seeded database: an organisation, its first branch and
 * store, the owner's account and the settings, then translated list names, what a fashion house
 * needs and one audit entry. Everything runs in one transaction, so a step that throws undoes the
 * earlier ones. The order counts: the branch needs the organisation's id, the translation reads
 * the language from the saved settings, and the audit entry is written as the owner, who must
 * exist by then.
 */
import { isBusinessType } from '../../../shared/business/businessTypes.ts';
import { featureAppliesTo } from '../../../shared/business/moduleScope.ts';
import {
  type AllModuleSwitches,
  type ModuleKey,
  normaliseModules,
  optionalModulesFor,
} from '../../../shared/business/modules.ts';
import { getProfile } from '../../../shared/business/resolution.ts';
import { fashionModules } from '../../../shared/fashion/settings.ts';
import { wordKey } from '../../../shared/i18n/wordKey.ts';
import type { ServiceContext } from '../../context.ts';
import type { SqlRow } from '../../db/driver.ts';
import { insertRow, markForSync, updateRow } from '../../db/rows.ts';
import { seedProfileRoles } from '../../db/seeds/roles.ts';
import type { OnboardingInput } from '../../ipc/schemas/onboarding.ts';
import { seedFashionDefaults } from '../atelier/defaults.ts';
import { audit } from '../audit/audit.ts';
import { translatorFor } from '../i18n/translatorFor.ts';
import { getSettings, updateSettings } from '../settings/settings.ts';
import { hashSecret } from '../users/secrets.ts';
import { buildSessionUser } from '../users/sessionUser.ts';
import { decimalsOf, startingPoints, symbolFor } from './currencySymbols.ts';

/** Turns the seeded books into the business that the set-up wizard was told about. Happens once. */
export function completeOnboarding(
  ctx: ServiceContext,
  input: OnboardingInput,
): { user_id: number; branch_id: number } {
  const { db } = ctx;
  return db.transaction(() => {
    // The flag is read in the same transaction that sets it, so a second call stops here, before
    // its first write.
    if (getSettings(db).onboarded) throw new Error('Setup has already been completed');
    const type = isBusinessType(input.business_type) ? input.business_type : 'general';
    const { currency } = input;
    const modules = chosenModules(input);

    const organizationId = insertRow(ctx, 'organizations', {
      name: input.business_name.trim(),
      business_type: type,
      address: input.address,
      phone: input.phone,
      email: input.email,
      country: input.country,
      currency,
    });
    const branchId = addFirstBranch(ctx, organizationId, input);
    const userId = addOwner(ctx, input.admin);

    // An empty symbol counts as none, so NGN gets '₦'. A tax rate of 0 is treated like no answer:
    // no default id is stored and the rates stay as they were seeded. Points follow the decimals:
    // 1 for each dollar, but 0.01 for each yen, which has no smaller unit.
    updateSettings(ctx, {
      onboarded: true,
      business_name: input.business_name,
      business_type: type,
      currency,
      currency_symbol: input.currency_symbol || symbolFor(currency),
      decimal_places: decimalsOf(currency),
      default_tax_rate_id: input.tax_rate ? chooseTaxRate(ctx, input.tax_rate) : null,
      tax_inclusive_pricing: input.tax_inclusive ?? false,
      ...(input.language && { language: input.language }),
      ...(input.locale && { locale: input.locale }),
      modules,
      loyalty: { enabled: modules.loyalty, ...startingPoints(currency) },
      ...(type === 'fashion_design' && { fashion: input.fashion ?? {} }),
    });
    // Has to follow the settings, since it takes the language from them.
    translateLists(ctx);
    if (type === 'fashion_design') {
      seedProfileRoles(db, type);
      seedFashionDefaults({ ...ctx, user: null });
    }

    // The caller may come without a user, so the entry gets the owner's name and branch. The
    // session user can only be built once the account and its role are stored.
    const owner = { ...ctx, user: buildSessionUser(db, userId), branchId };
    const after = { business_type: type, currency };
    audit(owner, 'setup.completed', 'organization', organizationId, undefined, after);
    return { user_id: userId, branch_id: branchId };
  });
}

/** The trade's own modules and what the owner added to them: set-up switches nothing off. */
function chosenModules({ business_type: type, modules, fashion }: OnboardingInput): AllModuleSwitches {
  const defaults = getProfile(type).modules;
  const added: Partial<Record<ModuleKey, boolean>> = {};
  // Only a true answer is taken over. A retail shop that sends accounting true, inventory false
  // and laundry true gains accounting alone.
  for (const { key } of optionalModulesFor(defaults)) {
    if (modules?.[key] && featureAppliesTo(key, type)) added[key] = true;
  }
  const workshops = type === 'fashion_design' ? fashionModules(fashion?.subtypes ?? []) : {};
  // Later spreads win: the owner's additions over the workshops, and those over the trade's
  // defaults. As `added` holds nothing but true, it can't switch a module off.
  return normaliseModules({ ...defaults, ...workshops, ...added });
}

function addFirstBranch(ctx: ServiceContext, organizationId: number, input: OnboardingInput): number {
  // `||` also catches a code of blanks, which is empty once trimmed. ' west ' becomes WEST, and
  // its store WEST-STORE.
  const code = input.branch_code?.trim().toUpperCase() || 'MAIN';
  const branchId = insertRow(ctx, 'branches', {
    organization_id: organizationId,
    code,
    name: input.branch_name?.trim() || 'Main Branch',
    address: input.address,
    phone: input.phone,
    is_default: true,
    is_active: true,
  });
  insertRow(ctx, 'warehouses', {
    branch_id: branchId,
    code: `${code}-STORE`,
    name: 'Main Store',
    is_default: true,
    is_active: true,
    purpose: 'selling',
  });
  return branchId;
}

/** No branch is listed for them: a super admin works in every one. */
function addOwner(ctx: ServiceContext, admin: OnboardingInput['admin']): number {
  const userId = insertRow(ctx, 'users', {
    username: admin.username.trim(),
    full_name: admin.full_name.trim(),
    password_hash: hashSecret(admin.password),
    pin_hash: admin.pin ? hashSecret(admin.pin) : null,
    is_active: true,
  });
  // The role is found by its code. Without a seeded super_admin the SELECT yields no row and
  // nothing is inserted, so the roles must be there first.
  ctx.db
    .prepare(`INSERT INTO user_roles (user_id, role_id) SELECT ?, id FROM roles WHERE code = 'super_admin'`)
    .run(userId);
  return userId;
}

/** The lists that a new shop starts with have English names, which tiles, receipts, payslips and reports show. */
function translateLists(ctx: ServiceContext): void {
  const { language } = getSettings(ctx.db);
  // The seeded names are English already.
  if (!language || language === 'en') return;
  const { tk } = translatorFor(ctx.db, language);
  const rename = (
    table:
      | 'payment_methods'
      | 'expense_categories'
      | 'units'
      | 'leave_types'
      | 'pay_components'
      | 'customers',
    named: (row: SqlRow) => { name: string; abbreviation?: string },
  ) => {
    // A placeholder can't stand for a table, so the name goes into the SQL as text. The type of
    // `table` keeps it to these six.
    for (const row of ctx.db.prepare(`SELECT * FROM ${table}`).all())
      updateRow(ctx, table, Number(row.id), named(row));
  };
  // Custom methods share one kind, so their code tells them apart.
  rename('payment_methods', ({ kind, code }) => ({
    name: tk(`settings.payments.kind.${kind === 'custom' ? code : kind}`),
  }));
  // The key is made from the English name, so this works only while the row still has it. The same
  // goes for the units.
  rename('expense_categories', ({ name }) => ({
    name: tk(`finance.categories.built_in.${wordKey(String(name))}`),
  }));
  rename('units', ({ name }) => {
    const key = `products.units.built_in.${wordKey(String(name))}`;
    return { name: tk(key), abbreviation: tk(`${key}.short`) };
  });
  rename('leave_types', ({ code }) => ({ name: tk(`hr.leave.built_in.${code}`) }));
  rename('pay_components', ({ code }) => ({ name: tk(`hr.payroll.built_in.${code}`) }));
  // Nobody but the walk-in customer, whose name each sale without another one shows.
  rename('customers', () => ({ name: tk('pos.picker.recent.walk_in') }));
}

/**
 * Makes the rate of this many per cent the only default one, adding it where it is missing. The built-in rates of other
 * countries are hidden, so that no product gets one by mistake.
 */
function chooseTaxRate(ctx: ServiceContext, rate: number): number {
  const { db } = ctx;
  // Of several rates with the same per cent, the one with the lowest id is taken.
  const known = db
    .prepare<{ id: number }>('SELECT id FROM tax_rates WHERE rate = ? AND deleted_at IS NULL ORDER BY id')
    .get(rate);
  const id =
    known?.id ??
    db
      .prepare('INSERT INTO tax_rates (name, rate, is_default, is_active) VALUES (?, ?, 0, 1)')
      .run(`Tax ${rate}%`, rate).lastInsertRowid;
  // The comparison gives 1 for the chosen row and 0 for the others, so one statement sets the new
  // default and clears the old.
  db.prepare('UPDATE tax_rates SET is_default = (id = ?)').run(id);
  markForSync(ctx, 'tax_rates', id);
  // Rates of zero stay on offer. With 7.5 chosen, VAT 15% is hidden; with 12.5, which has to be
  // added, both seeded VAT rates are.
  const others = db.prepare<{ id: number }>('SELECT id FROM tax_rates WHERE rate > 0 AND id <> ?').all(id);
  for (const other of others) updateRow(ctx, 'tax_rates', other.id, { is_active: false });
  return id;
}
