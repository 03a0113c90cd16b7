/*
 * Fills a shop with the sample records of its trade and answers how many there are. One
 * transaction spans the whole run, so an error in any seeding step leaves the database as it was.
 * The steps hand ids on: suppliers go into the products, and products, customers and payment
 * methods into the sales. Amounts in the seeds are hundredths of a currency unit, which `cents`
 * turns into the shop's minor units.
 */
import { getProfile } from '../../../shared/business/resolution.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { now } from '../../db/time.ts';
import { AppError, notFound } from '../../errors.ts';
import { audit } from '../audit/audit.ts';
import { saveCustomer } from '../customers/customers.ts';
import { saveSupplier } from '../purchasing/suppliers.ts';
import { getSettings, updateSettings } from '../settings/settings.ts';
import { seedExpenses } from './expenses.ts';
import { seedFashionDemo } from './fashion/fashionDemo.ts';
import { knownContact } from './known.ts';
import { seedLaundry } from './laundry.ts';
import { inThePast } from './past.ts';
import { seedProducts } from './products.ts';
import type { DemoCounts } from './records.ts';
import { seedRestaurant } from './restaurant.ts';
import { seedSales } from './sales.ts';
import { SEEDS } from './seeds/index.ts';
import type { Cents } from './seeds/seedSet.ts';

/**
 * In hundredths, so 500 units of the shop's currency: 50,000 with two decimal places, 500 with
 * none.
 */
const CREDIT_LIMIT = 50_000;
const DAY = 86_400_000;

/** The sample data loads once, and again after a reset has cleared the catalogue. */
export function demoSeedAvailable({ db }: Pick<ServiceContext, 'db'>): boolean {
  // Only the presence of the row counts, not its value.
  return !db.prepare(`SELECT 1 FROM settings WHERE key = 'demo_seeded'`).get();
}

/** Loads the sample data of a trade, all or nothing. It goes through the ordinary services, so every row is real. */
export function seedDemo(ctx: ServiceContext, businessType: string): DemoCounts {
  const profile = getProfile(businessType);
  const set = SEEDS[profile.demoSeed];
  const { decimal_places } = getSettings(ctx.db);
  const cents: Cents = (hundredths) => Math.round((hundredths * 10 ** decimal_places) / 100);

  return ctx.db.transaction(() => {
    // Checked inside the transaction that also writes the flag, so a second call finds it set.
    if (!demoSeedAvailable(ctx)) {
      throw new AppError('already_seeded', msg('errors.system.demo_data_already_been_loaded_database'));
    }
    // A missing payment method ends the loading here, before any record is created.
    const methods = { cash: paymentMethodId(ctx, 'cash'), card: paymentMethodId(ctx, 'card') };
    const suppliers = set.suppliers.map(
      (supplier) => knownContact(ctx, 'suppliers', supplier) ?? saveSupplier(ctx, supplier),
    );
    // The goods were there before the first sale.
    const products = inThePast(ctx, new Date(Date.now() - 8 * DAY).toISOString(), () =>
      seedProducts(ctx, set, suppliers, cents),
    );
    // Customers who are already there are used as they are, and their credit limit is not touched.
    const customers = set.customers.map(
      (customer) =>
        knownContact(ctx, 'customers', customer) ??
        saveCustomer(ctx, { ...customer, credit_limit: cents(CREDIT_LIMIT) }),
    );
    if (profile.modules.restaurant) seedRestaurant(ctx, cents);
    if (profile.modules.laundry) seedLaundry(ctx, cents);
    seedExpenses(ctx, methods.cash, cents);
    const sales = seedSales(ctx, { products, customers, methods }, cents);
    if (profile.demoSeed === 'fashion_design') seedFashionDemo(ctx, methods, cents);

    // Written after all seeding steps, and undone with them if something below still throws.
    ctx.db.prepare(`INSERT INTO settings (key, value, updated_at) VALUES ('demo_seeded', '1', ?)`).run(now());
    updateSettings(ctx, {});
    audit(ctx, 'demo.seeded', 'settings', null, null, { businessType, products: products.length });
    return { products: products.length, customers: customers.length, suppliers: suppliers.length, sales };
  });
}

function paymentMethodId({ db }: ServiceContext, code: string): number {
  const method = db.prepare<{ id: number }>('SELECT id FROM payment_methods WHERE code = ?').get(code);
  if (!method) throw notFound(msg('errors.missing.payment_method'));
  return method.id;
}
