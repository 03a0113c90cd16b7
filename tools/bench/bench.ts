/*
 * Runs the chosen benches, prints their rows and turns their limits into the exit code. A word on
 * the command line picks benches by the names of their functions. A single match runs in this
 * process. Several are run one after another, each by starting this module again with the full
 * name of one bench, which has to lead back to a single match. The exit code is 0 only if each
 * chosen bench kept to its limits.
 */
import { spawnSync } from 'node:child_process';

import { benchAnswers } from './answers.ts';
import { benchAssistant } from './assistant.ts';
import { benchAtelier } from './atelier.ts';
import { benchAudit } from './audit.ts';
import { benchCardsAndQuotes } from './cardsAndQuotes.ts';
import { benchCart } from './cart.ts';
import { benchCloudBackups } from './cloudBackups.ts';
import { benchConsistency } from './consistency.ts';
import { benchCountsAndHistory } from './countsAndHistory.ts';
import { benchCrm } from './crm.ts';
import { benchCustomers } from './customers.ts';
import { benchCycle } from './cycle.ts';
import { benchDashboard } from './dashboard.ts';
import { benchEmployees } from './employees.ts';
import { benchExpenses } from './expenses.ts';
import { benchGoingLive } from './goingLive.ts';
import { benchGymAndPharmacy } from './gymAndPharmacy.ts';
import { benchIdle } from './idle.ts';
import { benchImports } from './imports.ts';
import { benchIssuesAndBins } from './issuesAndBins.ts';
import { benchLaundryAndRepair } from './laundryAndRepair.ts';
import { benchLedger } from './ledger.ts';
import { benchLink } from './link.ts';
import { benchMemory } from './memory.ts';
import { benchMessages } from './messages.ts';
import { benchMigrations } from './migrations.ts';
import { benchOnlineStore } from './onlineStore.ts';
import { benchPayroll } from './payroll.ts';
import { benchPrinting } from './printing.ts';
import { benchProduction } from './production.ts';
import { benchProducts } from './products.ts';
import { benchPurchasing } from './purchasing.ts';
import { benchPush } from './push.ts';
import { benchReadyToWear } from './readyToWear.ts';
import { benchReceipts } from './receipts.ts';
import { benchReports } from './reports.ts';
import { benchRequests } from './requests.ts';
import { benchRestaurant } from './restaurant.ts';
import { benchSales } from './sales.ts';
import { benchScripts } from './scripts.ts';
import { benchSettings } from './settings.ts';
import { benchStalls } from './stalls.ts';
import { benchStock } from './stock.ts';
import { benchSync } from './sync.ts';
import { benchTill } from './till.ts';
import { benchWaiters } from './waiters.ts';
import { benchWindow } from './window.ts';
import { benchWording } from './wording.ts';
import { benchWorkshop } from './workshop.ts';

/**
 * One measured figure. `value` and `limit` are in the same `unit`, and a row without a limit is
 * printed but cannot fail the run.
 */
export type BenchRow = {
  name: string;
  value: number;
  unit: string;
  /** The most that the value may be. */
  limit?: number;
};

// biome-ignore format: one module a line, so that additions never meet
const benches = [
  benchConsistency,
  benchAudit,
  benchAnswers,
  benchCart,
  benchCloudBackups,
  benchCustomers,
  benchCycle,
  benchWorkshop,
  benchOnlineStore,
  benchWaiters,
  benchWindow,
  benchWording,
  benchReceipts,
  benchRequests,
  benchMemory,
  benchIdle,
  benchMessages,
  benchMigrations,
  benchScripts,
  benchSettings,
  benchPrinting,
  benchProduction,
  benchReadyToWear,
  benchProducts,
  benchPurchasing,
  benchExpenses,
  benchEmployees,
  benchPayroll,
  benchAtelier,
  benchPush,
  benchRestaurant,
  benchSales,
  benchStock,
  benchSync,
  benchCountsAndHistory,
  benchIssuesAndBins,
  benchTill,
  benchCardsAndQuotes,
  benchGoingLive,
  benchGymAndPharmacy,
  benchLaundryAndRepair,
  benchCrm,
  benchLedger,
  benchLink,
  benchReports,
  benchDashboard,
  benchAssistant,
  benchImports,
  benchStalls,
];

/** `npm run bench -- stock` runs only the benches with that word in their name. */
const asked = process.argv[2]?.toLowerCase() ?? '';

/**
 * A full name wins over a partial match, which the child processes rely on. If one bench's name
 * were part of another's, a partial match would give the child two benches, and it would start
 * children again without end.
 */
const named = benches.filter(({ name }) => name.toLowerCase() === asked);
/**
 * For example, "produc" picks both `benchProduction` and `benchProducts`, while "stock" picks only
 * `benchStock`.
 */
const chosen = named.length > 0 ? named : benches.filter(({ name }) => name.toLowerCase().includes(asked));
// An empty choice would otherwise pass, since `every` is true for an empty list.
if (chosen.length === 0) throw new Error(`No bench has "${asked}" in its name`);

if (chosen.length === 1) process.exitCode = (await runBench(chosen[0]!)) ? 0 : 1;
else {
  // Each has a process of its own, as a till has: what others leave in memory makes pauses and new processes take longer.
  const run = ({ name }: (typeof benches)[number]) =>
    spawnSync(process.execPath, [...process.execArgv, import.meta.filename, name], { stdio: 'inherit' })
      .status;
  // `map` runs all the children before `every` looks at a status, so one failure does not keep the
  // later benches from running. A child ended by a signal has the status null, which counts as a
  // failure too.
  process.exitCode = chosen.map(run).every((status) => status === 0) ? 0 : 1;
}

/** Whether everything kept to its limit. */
async function runBench(bench: (typeof benches)[number]): Promise<boolean> {
  let withinLimits = true;
  for (const { name, value, unit, limit } of await bench()) {
    // Written as a negation so that NaN, which a bench may give for a missing measurement, counts
    // as over the limit. `value > limit` would let it pass. A value equal to its limit is within
    // it.
    const over = limit !== undefined && !(value <= limit);
    // Once false it stays false, and the loop goes on so that the remaining rows are still
    // printed.
    withinLimits &&= !over;
    const allowed = limit === undefined ? '' : `  (limit ${limit} ${unit})`;
    console.log(
      `${over ? 'OVER' : '    '}  ${name.padEnd(60)} ${value.toFixed(2).padStart(10)} ${unit}${allowed}`,
    );
  }
  return withinLimits;
}
