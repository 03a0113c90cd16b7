/*
 * Joins the separate English error modules into one flat map, so that a message can be found by
 * its full key without knowing which module holds it. Each module is imported by name and then
 * spread once into the exported object. The split into modules is for keeping related texts
 * together and leaves no trace in the result: quote messages, for example, come from the customers
 * module under errors.invoices keys.
 */
import { errorsAi } from './ai.ts';
import { errorsAnswers } from './answers.ts';
import { errorsAtelier } from './atelier.ts';
import { errorsCatalogue } from './catalogue.ts';
import { errorsCloud } from './cloud.ts';
import { errorsCustomers } from './customers.ts';
import { errorsCustomFields } from './customFields.ts';
import { errorsData } from './data.ts';
import { errorsDocuments } from './documents.ts';
import { errorsExpenses } from './expenses.ts';
import { errorsHr } from './hr.ts';
import { errorsInsights } from './insights.ts';
import { errorsInventory } from './inventory.ts';
import { errorsLan } from './lan.ts';
import { errorsLedger } from './ledger.ts';
import { errorsMessaging } from './messaging.ts';
import { errorsMissing } from './missing.ts';
import { errorsPeople } from './people.ts';
import { errorsPrinting } from './printing.ts';
import { errorsPrintProblems } from './printProblems.ts';
import { errorsProduction } from './production.ts';
import { errorsProjects } from './projects.ts';
import { errorsPurchasing } from './purchasing.ts';
import { errorsRequests } from './requests.ts';
import { errorsRestaurant } from './restaurant.ts';
import { errorsSales } from './sales.ts';
import { errorsSettings } from './settings.ts';
import { errorsStore } from './store.ts';
import { errorsStored } from './stored.ts';
import { errorsTrades } from './trades.ts';
import { errorsTranslations } from './translations.ts';
import { errorsUnavailable } from './unavailable.ts';
import { errorsValidation } from './validation.ts';
import { errorsWaiters } from './waiters.ts';

/**
 * Order matters if two modules ever share a key, because a later spread replaces an earlier one.
 * If the customers and sales modules both defined errors.customers.customer_name_required, the
 * sales text would win, being spread later, and TypeScript does not report such a clash between
 * two spreads. Keys therefore have to be unique across modules. A new module needs both its import
 * and a line here; the import alone adds no messages. Spreading drops the readonly marks of the
 * source objects, and as const puts them back on the merged one.
 */
export const errors = {
  ...errorsRequests,
  ...errorsValidation,
  ...errorsMissing,
  ...errorsData,
  ...errorsTranslations,
  ...errorsUnavailable,
  ...errorsSettings,
  ...errorsPeople,
  ...errorsCustomFields,
  ...errorsAnswers,
  ...errorsCatalogue,
  ...errorsInventory,
  ...errorsCustomers,
  ...errorsLedger,
  ...errorsMessaging,
  ...errorsSales,
  ...errorsDocuments,
  ...errorsPrinting,
  ...errorsPrintProblems,
  ...errorsStored,
  ...errorsPurchasing,
  ...errorsExpenses,
  ...errorsCloud,
  ...errorsLan,
  ...errorsInsights,
  ...errorsRestaurant,
  ...errorsWaiters,
  ...errorsTrades,
  ...errorsProjects,
  ...errorsAtelier,
  ...errorsProduction,
  ...errorsHr,
  ...errorsStore,
  ...errorsAi,
} as const;
