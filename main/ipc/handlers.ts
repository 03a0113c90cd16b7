/*
 * Fills the registry that `dispatch` looks channels up in, by running one registration function
 * for each domain. It must have run before requests are served, because `dispatch` answers a
 * channel without a registration with `unknown_channel` and 404. A module-wide flag lets the work
 * happen once, as `handle` throws on a channel that it already holds.
 */
import { registerUpdateHandlers } from '../host/updates/channels.ts';
import { registerAppHandlers } from '../services/app/channels.ts';
import { registerApprovalHandlers } from '../services/approvals/channels.ts';
import { registerAuditHandlers } from '../services/audit/channels.ts';
import { registerBackupHandlers } from '../services/backups/channels.ts';
import { registerCashHandlers } from '../services/cash/channels.ts';
import { registerCatalogHandlers } from '../services/catalogue/channels.ts';
import { registerModifierHandlers } from '../services/catalogue/modifiers/channels.ts';
import { registerCloudHandlers } from '../services/cloud/channels.ts';
import { registerCustomerHandlers } from '../services/customers/channels.ts';
import { registerCustomFieldHandlers } from '../services/customFields/channels.ts';
import { registerI18nHandlers } from '../services/i18n/channels.ts';
import { registerInventoryHandlers } from '../services/inventory/channels.ts';
import { registerLedgerHandlers } from '../services/ledger/channels.ts';
import { registerNotificationHandlers } from '../services/notifications/channels.ts';
import { registerPurchasingHandlers } from '../services/purchasing/channels.ts';
import { registerReceivableHandlers } from '../services/receivables/channels.ts';
import { registerSearchHandlers } from '../services/search/channels.ts';
import { registerSettingsHandlers } from '../services/settings/channels.ts';
import { registerStaffHandlers } from '../services/staff/channels.ts';
import { registerTradeWorkHandlers } from '../services/tradeWork/channels.ts';
import { registerAuthHandlers } from '../services/users/channels.ts';
import { registerWebhookHandlers } from '../services/webhooks/channels.ts';

let registered = false;

/** Registers every domain's channels, once per process. Guards on the same channel run in this order. */
export function registerAllHandlers(): void {
  // Without this return a second call would reach `handle` again with the same channels and throw
  // "is registered twice".
  if (registered) return;
  // Set before the first domain runs, so a call that follows a failed one returns at once too.
  registered = true;
  // `runHandler` hands the data that one guard returns to the next, so moving a line can change
  // what a later guard sees. A guard may be added before its channel's handler, since `guardsOf`
  // gives both the same list.
  registerAppHandlers();
  registerAuthHandlers();
  registerSettingsHandlers();
  registerBackupHandlers();
  registerAuditHandlers();
  registerApprovalHandlers();
  registerNotificationHandlers();
  registerTradeWorkHandlers();
  registerWebhookHandlers();
  registerCloudHandlers();
  registerCatalogHandlers();
  registerModifierHandlers();
  registerInventoryHandlers();
  registerCashHandlers();
  registerLedgerHandlers();
  registerStaffHandlers();
  registerCustomerHandlers();
  registerReceivableHandlers();
  registerPurchasingHandlers();
  registerCustomFieldHandlers();
  registerSearchHandlers();
  registerI18nHandlers();
  registerUpdateHandlers();
}
