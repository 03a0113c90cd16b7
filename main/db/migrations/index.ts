import type { Migration } from '../migrate.ts';
import { initialSchema } from './0001-initial-schema/index.ts';
import { moduleSchema } from './0002-module-schema.ts';
import { notificationDelivery } from './0003-notification-delivery.ts';
import { printRouting } from './0004-print-routing.ts';
import { expenseItems } from './0005-expense-items.ts';
import { invoices } from './0006-invoices.ts';
import { requisitions } from './0007-requisitions.ts';
import { attribution } from './0008-attribution.ts';
import { qrOrdering } from './0009-qr-ordering.ts';
import { labelTemplates } from './0010-label-templates.ts';
import { syncColumns } from './0011-sync-columns.ts';
import { unitBrandColours } from './0012-unit-brand-colours.ts';
import { countRuns } from './0013-count-runs.ts';
import { supportRequests } from './0014-support-requests.ts';
import { giftCards } from './0015-gift-cards.ts';
import { customerGroups } from './0016-customer-groups.ts';
import { supplierReturns } from './0017-supplier-returns.ts';
import { serialNumbers } from './0018-serial-numbers.ts';
import { foreignCash } from './0019-foreign-cash.ts';
import { finance } from './0020-finance.ts';
import { promotionRules } from './0021-promotion-rules.ts';
import { layby } from './0022-layby.ts';
import { deliveriesAppointments } from './0023-deliveries-appointments.ts';
import { staff } from './0024-staff.ts';
import { twoStep } from './0025-two-step.ts';
import { webhooks } from './0026-webhooks.ts';
import { flatDefault } from './0027-flat-default.ts';
import { fashionDesign } from './0028-fashion-design/index.ts';
import { woocommerce } from './0029-woocommerce.ts';
import { lookupIndexes } from './0030-lookup-indexes.ts';
import { approvalWorkflows } from './0031-approval-workflows.ts';
import { attendance } from './0032-attendance.ts';
import { accountTree } from './0033-account-tree.ts';
import { biometricSignIn } from './0034-biometric-sign-in.ts';
import { signInOrigin } from './0035-sign-in-origin.ts';
import { printerCategories } from './0036-printer-categories.ts';
import { productModifiers } from './0037-product-modifiers.ts';
import { tableService } from './0038-table-service.ts';
import { stockIssuing } from './0039-stock-issuing.ts';
import { idleSignOut } from './0040-idle-sign-out.ts';
import { userAvatars } from './0041-user-avatars.ts';
import { customFields } from './0042-custom-fields.ts';
import { heldSaleAnswers } from './0043-held-sale-answers.ts';
import { translations } from './0044-translations.ts';
import { categoryColours } from './0045-category-colours.ts';
import { receivables } from './0046-receivables.ts';
import { paymentReminders } from './0047-payment-reminders.ts';
import { waiters } from './0048-waiters.ts';
import { waiterNudges } from './0049-waiter-nudges.ts';
import { localNetwork } from './0050-local-network.ts';
import { stations } from './0051-stations.ts';
import { aiAssistant } from './0052-ai-assistant.ts';
import { giftCardBatches } from './0053-gift-card-batches.ts';
import { push } from './0054-push.ts';
import { projects } from './0055-projects.ts';
import { crm } from './0056-crm.ts';
import { gym } from './0057-gym.ts';
import { cheques } from './0058-cheques.ts';
import { qrCatalogue } from './0059-qr-catalogue.ts';
import { stationSync } from './0060-station-sync.ts';
import { orgNameFromSettings } from './0061-org-name-from-settings.ts';
import { reportRuns } from './0062-report-runs.ts';
import { platformNotices } from './0063-platform-notices.ts';
import { recordVisibility } from './0064-record-visibility.ts';
import { defaultFontQuicksand } from './0065-default-font-quicksand.ts';
import { hrPayroll } from './0066-hr-payroll.ts';
import { unitsAndOutlets } from './0067-units-and-outlets.ts';
import { receiptConfigure } from './0068-receipt-configure.ts';
import { salePrint } from './0069-sale-print.ts';
import { kitchenTiming } from './0070-kitchen-timing.ts';
import { laundryFlows } from './0071-laundry-flows.ts';
import { syncOn } from './0072-sync-on.ts';
import { priceRules } from './0073-price-rules.ts';
import { aiIntelligence } from './0074-ai-intelligence.ts';
import { aiProposalsInsights } from './0075-ai-proposals-insights.ts';
import { labelPrinters } from './0076-label-printers.ts';
import { recordAuthors } from './0077-record-authors.ts';
import { customerDelete } from './0078-customer-delete.ts';
import { collectorAndReceiptDate } from './0079-collector-and-receipt-date.ts';
import { sharedSettingsAndPrinters } from './0080-shared-settings-and-printers.ts';
import { tillTradeWork } from './0081-till-trade-work.ts';
import { requestKeys } from './0082-request-keys.ts';
import { printerPlacement } from './0083-printer-placement.ts';
import { accountingSync } from './0084-accounting-sync.ts';
import { paymentSync } from './0085-payment-sync.ts';

/**
 * Every step from an empty file to today's books, oldest first. A step that has shipped never changes; what comes
 * later is a new step.
 *
 * Columns that name a person carry no foreign key in tables that travel between devices: a record may arrive
 * before the person that it names, or name somebody whom this device never gets to know, and must land all the same.
 */
export const MIGRATIONS: readonly Migration[] = inOrder([
  initialSchema,
  moduleSchema,
  notificationDelivery,
  printRouting,
  expenseItems,
  invoices,
  requisitions,
  attribution,
  qrOrdering,
  labelTemplates,
  syncColumns,
  unitBrandColours,
  countRuns,
  supportRequests,
  giftCards,
  customerGroups,
  supplierReturns,
  serialNumbers,
  foreignCash,
  finance,
  promotionRules,
  layby,
  deliveriesAppointments,
  staff,
  twoStep,
  webhooks,
  flatDefault,
  fashionDesign,
  woocommerce,
  lookupIndexes,
  approvalWorkflows,
  attendance,
  accountTree,
  biometricSignIn,
  signInOrigin,
  printerCategories,
  productModifiers,
  tableService,
  stockIssuing,
  idleSignOut,
  userAvatars,
  customFields,
  heldSaleAnswers,
  translations,
  categoryColours,
  receivables,
  paymentReminders,
  waiters,
  waiterNudges,
  localNetwork,
  stations,
  aiAssistant,
  giftCardBatches,
  push,
  projects,
  crm,
  gym,
  cheques,
  qrCatalogue,
  stationSync,
  orgNameFromSettings,
  reportRuns,
  platformNotices,
  recordVisibility,
  defaultFontQuicksand,
  hrPayroll,
  unitsAndOutlets,
  receiptConfigure,
  salePrint,
  kitchenTiming,
  laundryFlows,
  syncOn,
  priceRules,
  aiIntelligence,
  aiProposalsInsights,
  labelPrinters,
  recordAuthors,
  customerDelete,
  collectorAndReceiptDate,
  sharedSettingsAndPrinters,
  tillTradeWork,
  requestKeys,
  printerPlacement,
  accountingSync,
  paymentSync,
]);

function inOrder(migrations: Migration[]): Migration[] {
  migrations.forEach(({ id, name }, index) => {
    if (id !== index + 1) throw new Error(`Migration ${id} ${name} stands at place ${index + 1}`);
  });
  return migrations;
}
