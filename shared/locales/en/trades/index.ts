/*
 * Merges the texts of the separate trades, and those several trades share, into one flat table.
 * The imported tables bring complete dotted keys, so nothing is renamed on the way. Importing a
 * table is not enough: its texts join the result only through the spread below.
 */
import { tradesApiKeys } from './apiKeys.ts';
import { tradesCheques } from './cheques.ts';
import { tradesCrm } from './crm.ts';
import { tradesDeliveries } from './deliveries.ts';
import { tradesLaundry } from './laundry.ts';
import { tradesMaking } from './making.ts';
import { tradesProjects } from './projects.ts';
import { tradesRepair } from './repair.ts';
import { tradesWork } from './work.ts';

/**
 * When two tables hold the same key, the later spread replaces the earlier text without any error.
 * The shared texts come first, with short keys such as "trades.update_failed", so a trade's own
 * table that reused one would change the wording for every trade. Keep a trade's keys under its
 * own prefix, as the making table does with "trades.making.".
 */
export const trades = {
  ...tradesWork,
  ...tradesLaundry,
  ...tradesRepair,
  ...tradesCrm,
  ...tradesProjects,
  ...tradesApiKeys,
  ...tradesDeliveries,
  ...tradesCheques,
  ...tradesMaking,
} as const;
