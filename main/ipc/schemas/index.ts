/*
 * Merges the schema builders of all domains into one table keyed by channel, derives each
 * channel's types from it, and hands out built schemas at run time. The satisfies clause makes the
 * compiler demand a builder for each Channel while keeping the exact type of every entry, on which
 * ChannelInput and ChannelData depend. The spreads run in order, so if two domains used the same
 * key, the later one would silently replace the earlier; channel names have to be unique across
 * them. At run time schemaFor is the way in: it calls a builder once and answers from its cache
 * afterwards.
 */
import type { z } from 'zod';
import type { Channel } from '../contract.ts';
import { apiKeySchemas } from './apiKeys.ts';
import { appSchemas } from './app.ts';
import { appointmentSchemas } from './appointments.ts';
import { approvalSchemas } from './approvals.ts';
import { assistantSchemas } from './assistant.ts';
import { atelierSchemas } from './atelier.ts';
import { reminderSchemas } from './atelierReminders.ts';
import { auditSchemas } from './audit.ts';
import { backupSchemas } from './backups.ts';
import { bankingSchemas } from './banking.ts';
import { cashSchemas } from './cash.ts';
import { catalogueSchemas } from './catalogue.ts';
import { cloudSchemas } from './cloud.ts';
import { cloudBackupSchemas } from './cloudBackups.ts';
import { crmSchemas } from './crm.ts';
import { customerSchemas } from './customers.ts';
import { customFieldSchemas } from './customFields.ts';
import { cycleSchemas } from './cycle.ts';
import { dashboardSchemas } from './dashboard.ts';
import { dataResetSchemas } from './dataReset.ts';
import { demoSchemas } from './demo.ts';
import { documentSchemas } from './documents.ts';
import { equipmentSchemas } from './equipment.ts';
import { expenseSchemas } from './expenses.ts';
import { giftCardSchemas } from './giftCards.ts';
import { gymSchemas } from './gym.ts';
import { hrSchemas } from './hr.ts';
import { i18nSchemas } from './i18n.ts';
import { inventorySchemas } from './inventory.ts';
import { labelSchemas } from './labels.ts';
import { laundrySchemas } from './laundry.ts';
import { leaveSchemas } from './leave.ts';
import { ledgerSchemas } from './ledger.ts';
import { linkSchemas } from './link.ts';
import { materialSchemas } from './materials.ts';
import { measurementSchemas } from './measurements.ts';
import { modifierSchemas } from './modifiers.ts';
import { notificationSchemas } from './notifications.ts';
import { onlineStoreSchemas } from './onlineStore.ts';
import { payrollSchemas } from './payroll.ts';
import { performanceSchemas } from './performance.ts';
import { pharmacySchemas } from './pharmacy.ts';
import { platformNoticeSchemas } from './platformNotices.ts';
import { printingSchemas } from './printing.ts';
import { productionSchemas } from './production.ts';
import { projectSchemas } from './projects.ts';
import { promotionSchemas } from './promotions.ts';
import { purchasingSchemas } from './purchasing.ts';
import { quoteSchemas } from './quotes.ts';
import { readyToWearSchemas } from './readyToWear.ts';
import { receivableSchemas } from './receivables.ts';
import { recruitmentSchemas } from './recruitment.ts';
import { recycleBinSchemas } from './recycleBin.ts';
import { repairSchemas } from './repair.ts';
import { reportSchemas } from './reports.ts';
import { restaurantSchemas } from './restaurant.ts';
import { restoreSchemas } from './restore.ts';
import { salesSchemas } from './sales.ts';
import { searchSchemas } from './search.ts';
import { settingsSchemas } from './settings.ts';
import { staffSchemas } from './staff.ts';
import { stockIssueSchemas } from './stockIssues.ts';
import { syncSchemas } from './sync.ts';
import { tradeWorkSchemas } from './tradeWork.ts';
import { updateSchemas } from './updates.ts';
import { userSchemas } from './users.ts';
import { waiterSchemas } from './waiters.ts';
import { warehouseSchemas } from './warehouse.ts';
import { webhookSchemas } from './webhooks.ts';
import { workforceSchemas } from './workforce.ts';

/**
 * The input schema of every channel, one file per domain. Each is built on first use, since most shops never call
 * most channels.
 */
export const IPC_SCHEMAS = {
  ...appSchemas,
  ...approvalSchemas,
  ...assistantSchemas,
  ...auditSchemas,
  ...backupSchemas,
  ...cashSchemas,
  ...catalogueSchemas,
  ...customerSchemas,
  ...receivableSchemas,
  ...customFieldSchemas,
  ...cycleSchemas,
  ...dataResetSchemas,
  ...recycleBinSchemas,
  ...demoSchemas,
  ...documentSchemas,
  ...giftCardSchemas,
  ...promotionSchemas,
  ...quoteSchemas,
  ...i18nSchemas,
  ...inventorySchemas,
  ...stockIssueSchemas,
  ...warehouseSchemas,
  ...labelSchemas,
  ...laundrySchemas,
  ...repairSchemas,
  ...pharmacySchemas,
  ...gymSchemas,
  ...crmSchemas,
  ...projectSchemas,
  ...appointmentSchemas,
  ...ledgerSchemas,
  ...linkSchemas,
  ...reportSchemas,
  ...dashboardSchemas,
  ...modifierSchemas,
  ...equipmentSchemas,
  ...reminderSchemas,
  ...atelierSchemas,
  ...materialSchemas,
  ...measurementSchemas,
  ...notificationSchemas,
  ...printingSchemas,
  ...productionSchemas,
  ...readyToWearSchemas,
  ...purchasingSchemas,
  ...expenseSchemas,
  ...bankingSchemas,
  ...restaurantSchemas,
  ...restoreSchemas,
  ...salesSchemas,
  ...searchSchemas,
  ...settingsSchemas,
  ...staffSchemas,
  ...hrSchemas,
  ...payrollSchemas,
  ...leaveSchemas,
  ...performanceSchemas,
  ...recruitmentSchemas,
  ...tradeWorkSchemas,
  ...cloudSchemas,
  ...cloudBackupSchemas,
  ...apiKeySchemas,
  ...platformNoticeSchemas,
  ...updateSchemas,
  ...userSchemas,
  ...waiterSchemas,
  ...syncSchemas,
  ...onlineStoreSchemas,
  ...webhookSchemas,
  ...workforceSchemas,
} satisfies { [C in Channel]: () => z.ZodType };

/**
 * Goes from the builder to the schema it returns. If the table were annotated with a general type
 * instead of checked by satisfies, this would be a bare ZodType, and input and data would both
 * become unknown. The two can differ: for equipment.list the input may be undefined, while the
 * data is an object because of default({}).
 */
type SchemaOf<C extends Channel> = ReturnType<(typeof IPC_SCHEMAS)[C]>;

/** What a screen sends on a channel. */
export type ChannelInput<C extends Channel> = z.input<SchemaOf<C>>;
/** What the channel's handler receives after parsing. */
export type ChannelData<C extends Channel> = z.output<SchemaOf<C>>;

/**
 * Filled by schemaFor alone and never emptied, so it holds at most one schema per channel. The
 * first result stays for as long as the module is loaded, which means that a builder must not
 * depend on a setting or other state that can change later.
 */
const built = new Map<Channel, z.ZodType>();

/**
 * Gives the same schema object on each call for a channel. The first call for gym.freeze runs
 * byId() and stores the result, and the second finds it in the map. gym.unfreeze uses the same
 * builder but has its own key, so it gets a separate schema. The return type is the general
 * ZodType: the precise types of a channel come from ChannelInput and ChannelData, not from here.
 */
export function schemaFor(channel: Channel): z.ZodType {
  let schema = built.get(channel);
  // A schema is an object and so never falsy; only a channel not built yet gets into this branch.
  if (!schema) {
    schema = IPC_SCHEMAS[channel]();
    // Stored only once the builder has returned. One that throws leaves no entry, and the next
    // call tries it again.
    built.set(channel, schema);
  }
  return schema;
}
