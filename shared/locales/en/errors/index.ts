import { errorsAi } from './ai.ts';
import { errorsCatalogue } from './catalogue.ts';
import { errorsCloud } from './cloud.ts';
import { errorsCustomers } from './customers.ts';
import { errorsDocuments } from './documents.ts';
import { errorsInventory } from './inventory.ts';
import { errorsMissing } from './missing.ts';
import { errorsPeople } from './people.ts';
import { errorsPurchasing } from './purchasing.ts';
import { errorsRequests } from './requests.ts';
import { errorsSales } from './sales.ts';
import { errorsSettings } from './settings.ts';
import { errorsTrades } from './trades.ts';
import { errorsTranslations } from './translations.ts';
import { errorsValidation } from './validation.ts';

export const errors = {
  ...errorsRequests,
  ...errorsValidation,
  ...errorsMissing,
  ...errorsTranslations,
  ...errorsSettings,
  ...errorsPeople,
  ...errorsCatalogue,
  ...errorsInventory,
  ...errorsCustomers,
  ...errorsSales,
  ...errorsDocuments,
  ...errorsPurchasing,
  ...errorsCloud,
  ...errorsTrades,
  ...errorsAi,
} as const;
