/*
 * Runs the seeders one after another in a single transaction, so a failure in one leaves no
 * half-filled set of built-in rows. The seeders check for themselves what is already there, which
 * lets this run again on a filled database.
 */
import type { BusinessType } from '../../../shared/business/businessTypes.ts';
import type { NodeSqliteDriver } from '../driver.ts';
import { giveUuids, NATURAL_UUID_TABLES } from '../identities.ts';
import { seedAccounts } from './accounts.ts';
import {
  seedExpenseCategories,
  seedPaymentMethods,
  seedPrinters,
  seedTaxRates,
  seedUnits,
  seedWalkInCustomer,
} from './lists.ts';
import { seedProfileRoles, seedRolesAndPermissions } from './roles.ts';

/** Adds the missing built-in rows, in one transaction. */
export function seedDatabase(db: NodeSqliteDriver, businessType: BusinessType): void {
  db.transaction(() => {
    seedRolesAndPermissions(db);
    seedProfileRoles(db, businessType);
    seedAccounts(db);
    seedPaymentMethods(db);
    seedExpenseCategories(db);
    seedTaxRates(db);
    seedUnits(db);
    seedWalkInCustomer(db);
    seedPrinters(db);
    // Comes after the seeders because those for payment methods and tax rates insert rows without
    // a uuid.
    for (const table of NATURAL_UUID_TABLES) giveUuids(db, table);
  });
}
