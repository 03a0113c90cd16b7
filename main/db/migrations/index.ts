/*
 * Gathers the migrations into one list in the order in which they run, and refuses to load if that
 * order is broken. Each import gives one Migration object; the array passes them to inOrder, which
 * hands them back as MIGRATIONS. Because ids equal places counted from 1, the list can be cut by
 * version: MIGRATIONS.slice(0, 121) ends with id 121, and MIGRATIONS[64] is id 65. The check runs
 * while the module loads, so a wrong list throws at whatever imports it, before it can reach a
 * database. A new migration needs both an import and the last place in the array.
 */
import type { Migration } from '../migrate.ts';
import { initialSchema } from './0001-initialSchema/index.ts';
import { moduleSchema } from './0002-moduleSchema.ts';
import { notificationDelivery } from './0003-notificationDelivery.ts';
import { printRouting } from './0004-printRouting.ts';
import { expenseItems } from './0005-expenseItems.ts';
import { invoices } from './0006-invoices.ts';
import { requisitions } from './0007-requisitions.ts';
import { attribution } from './0008-attribution.ts';
import { qrOrdering } from './0009-qrOrdering.ts';
import { labelTemplates } from './0010-labelTemplates.ts';
import { syncColumns } from './0011-syncColumns.ts';
import { unitBrandColours } from './0012-unitBrandColours.ts';
import { countRuns } from './0013-countRuns.ts';
import { supportRequests } from './0014-supportRequests.ts';
import { giftCards } from './0015-giftCards.ts';
import { customerGroups } from './0016-customerGroups.ts';
import { supplierReturns } from './0017-supplierReturns.ts';
import { serialNumbers } from './0018-serialNumbers.ts';
import { foreignCash } from './0019-foreignCash.ts';
import { finance } from './0020-finance.ts';
import { promotionRules } from './0021-promotionRules.ts';
import { layby } from './0022-layby.ts';
import { deliveriesAppointments } from './0023-deliveriesAppointments.ts';
import { staff } from './0024-staff.ts';
import { twoStep } from './0025-twoStep.ts';
import { webhooks } from './0026-webhooks.ts';
import { flatDefault } from './0027-flatDefault.ts';
import { fashionDesign } from './0028-fashionDesign/index.ts';
import { woocommerce } from './0029-woocommerce.ts';
import { lookupIndexes } from './0030-lookupIndexes.ts';
import { approvalWorkflows } from './0031-approvalWorkflows.ts';
import { attendance } from './0032-attendance.ts';
import { accountTree } from './0033-accountTree.ts';
import { biometricSignIn } from './0034-biometricSignIn.ts';
import { signInOrigin } from './0035-signInOrigin.ts';
import { printerCategories } from './0036-printerCategories.ts';
import { productModifiers } from './0037-productModifiers.ts';
import { tableService } from './0038-tableService.ts';
import { stockIssuing } from './0039-stockIssuing.ts';
import { idleSignOut } from './0040-idleSignOut.ts';
import { userAvatars } from './0041-userAvatars.ts';
import { customFields } from './0042-customFields.ts';
import { heldSaleAnswers } from './0043-heldSaleAnswers.ts';
import { translations } from './0044-translations.ts';
import { categoryColours } from './0045-categoryColours.ts';
import { receivables } from './0046-receivables.ts';
import { paymentReminders } from './0047-paymentReminders.ts';
import { waiters } from './0048-waiters.ts';
import { waiterNudges } from './0049-waiterNudges.ts';
import { localNetwork } from './0050-localNetwork.ts';
import { stations } from './0051-stations.ts';
import { aiAssistant } from './0052-aiAssistant.ts';
import { giftCardBatches } from './0053-giftCardBatches.ts';
import { push } from './0054-push.ts';
import { projects } from './0055-projects.ts';
import { crm } from './0056-crm.ts';
import { gym } from './0057-gym.ts';
import { cheques } from './0058-cheques.ts';
import { qrCatalogue } from './0059-qrCatalogue.ts';
import { stationSync } from './0060-stationSync.ts';
import { orgNameFromSettings } from './0061-orgNameFromSettings.ts';
import { reportRuns } from './0062-reportRuns.ts';
import { platformNotices } from './0063-platformNotices.ts';
import { recordVisibility } from './0064-recordVisibility.ts';
import { defaultFontQuicksand } from './0065-defaultFontQuicksand.ts';
import { hrPayroll } from './0066-hrPayroll.ts';
import { unitsAndOutlets } from './0067-unitsAndOutlets.ts';
import { receiptConfigure } from './0068-receiptConfigure.ts';
import { salePrint } from './0069-salePrint.ts';
import { kitchenTiming } from './0070-kitchenTiming.ts';
import { laundryFlows } from './0071-laundryFlows.ts';
import { syncOn } from './0072-syncOn.ts';
import { priceRules } from './0073-priceRules.ts';
import { aiIntelligence } from './0074-aiIntelligence.ts';
import { aiProposalsInsights } from './0075-aiProposalsInsights.ts';
import { labelPrinters } from './0076-labelPrinters.ts';
import { recordAuthors } from './0077-recordAuthors.ts';
import { customerDelete } from './0078-customerDelete.ts';
import { collectorAndReceiptDate } from './0079-collectorAndReceiptDate.ts';
import { sharedSettingsAndPrinters } from './0080-sharedSettingsAndPrinters.ts';
import { tillTradeWork } from './0081-tillTradeWork.ts';
import { requestKeys } from './0082-requestKeys.ts';
import { printerPlacement } from './0083-printerPlacement.ts';
import { accountingSync } from './0084-accountingSync.ts';
import { paymentSync } from './0085-paymentSync.ts';
import { setsWithoutStock } from './0086-setsWithoutStock.ts';
import { mergedRecords } from './0087-mergedRecords.ts';
import { moneyTakenEarlier } from './0088-moneyTakenEarlier.ts';
import { roleRights } from './0089-roleRights.ts';
import { depositsOfOldSales } from './0090-depositsOfOldSales.ts';
import { earlierFiles } from './0091-earlierFiles.ts';
import { uniquePaymentNumbers } from './0092-uniquePaymentNumbers.ts';
import { settledOrderLines } from './0093-settledOrderLines.ts';
import { accentlessSearch } from './0094-accentlessSearch.ts';
import { consignmentReports } from './0095-consignmentReports.ts';
import { depositLines } from './0096-depositLines.ts';
import { earlierStateRanks } from './0097-earlierStateRanks.ts';
import { depreciationMonths } from './0098-depreciationMonths.ts';
import { stateMoves } from './0099-stateMoves.ts';
import { detailsApart } from './0100-detailsApart.ts';
import { editedApart } from './0101-editedApart.ts';
import { orderedApart } from './0102-orderedApart.ts';
import { detailsOneByOne } from './0103-detailsOneByOne.ts';
import { counterRights } from './0104-counterRights.ts';
import { quotesApart } from './0105-quotesApart.ts';
import { atelierCounter } from './0106-atelierCounter.ts';
import { cashMoved } from './0107-cashMoved.ts';
import { dishesOnBills } from './0108-dishesOnBills.ts';
import { accountDetails } from './0109-accountDetails.ts';
import { countedApart } from './0110-countedApart.ts';
import { agreedApart } from './0111-agreedApart.ts';
import { revaluedGoods } from './0112-revaluedGoods.ts';
import { batchMaterialsApart } from './0113-batchMaterialsApart.ts';
import { changedCounts } from './0114-changedCounts.ts';
import { sentQuantities } from './0115-sentQuantities.ts';
import { sameDeliveries } from './0116-sameDeliveries.ts';
import { closedSlips } from './0117-closedSlips.ts';
import { countedAt } from './0118-countedAt.ts';
import { collectedLaybys } from './0119-collectedLaybys.ts';
import { counterOrders } from './0120-counterOrders.ts';
import { countedByHand } from './0121-countedByHand.ts';
import { unchosenWarehouses } from './0122-unchosenWarehouses.ts';
import { askedCorrections } from './0123-askedCorrections.ts';
import { quotedBelowShelf } from './0124-quotedBelowShelf.ts';
import { laybysInLedger } from './0125-laybysInLedger.ts';
import { correctedRuns } from './0126-correctedRuns.ts';
import { closedOrders } from './0127-closedOrders.ts';
import { repaidTax } from './0128-repaidTax.ts';
import { payInCorrections } from './0129-payInCorrections.ts';
import { correctedPrices } from './0130-correctedPrices.ts';
import { giftCardsInLedger } from './0131-giftCardsInLedger.ts';
import { voidedSupplierPayments } from './0132-voidedSupplierPayments.ts';
import { costCuts } from './0133-costCuts.ts';
import { supplierDiscounts } from './0134-supplierDiscounts.ts';
import { preordersApart } from './0135-preordersApart.ts';
import { dayHours } from './0136-dayHours.ts';
import { laterCosts } from './0137-laterCosts.ts';
import { removedTaxPayments } from './0138-removedTaxPayments.ts';
import { earlierStockInLedger } from './0139-earlierStockInLedger.ts';
import { sentOrders } from './0140-sentOrders.ts';
import { correctedExtras } from './0141-correctedExtras.ts';
import { debtsSinceBackup } from './0142-debtsSinceBackup.ts';
import { lastImports } from './0143-lastImports.ts';
import { lookedAt } from './0144-lookedAt.ts';
import { correctedDeliveries } from './0145-correctedDeliveries.ts';
import { filesApart } from './0146-filesApart.ts';
import { automaticRoutes } from './0147-automaticRoutes.ts';
import { productFiles } from './0148-productFiles.ts';
import { voidedCustomerPayments } from './0149-voidedCustomerPayments.ts';
import { shortCardCodes } from './0150-shortCardCodes.ts';
import { auditedRecords } from './0151-auditedRecords.ts';
import { countersDeliveries } from './0152-countersDeliveries.ts';
import { pointsWithoutCents } from './0153-pointsWithoutCents.ts';
import { sharedProductFiles } from './0154-sharedProductFiles.ts';
import { unpaidLeaveInCorrections } from './0155-unpaidLeaveInCorrections.ts';

/**
 * Every migration, oldest first. One that has shipped never changes: add a new one.
 *
 * In synced tables, columns that name a user have no foreign key. A record may arrive before its user, or name one
 * that this device never receives, and must be stored all the same.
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
  setsWithoutStock,
  mergedRecords,
  moneyTakenEarlier,
  roleRights,
  depositsOfOldSales,
  earlierFiles,
  uniquePaymentNumbers,
  settledOrderLines,
  accentlessSearch,
  consignmentReports,
  depositLines,
  earlierStateRanks,
  depreciationMonths,
  stateMoves,
  detailsApart,
  editedApart,
  orderedApart,
  detailsOneByOne,
  counterRights,
  quotesApart,
  atelierCounter,
  cashMoved,
  dishesOnBills,
  accountDetails,
  countedApart,
  agreedApart,
  revaluedGoods,
  batchMaterialsApart,
  changedCounts,
  sentQuantities,
  sameDeliveries,
  closedSlips,
  countedAt,
  collectedLaybys,
  counterOrders,
  countedByHand,
  unchosenWarehouses,
  askedCorrections,
  quotedBelowShelf,
  laybysInLedger,
  correctedRuns,
  closedOrders,
  repaidTax,
  payInCorrections,
  correctedPrices,
  giftCardsInLedger,
  voidedSupplierPayments,
  costCuts,
  supplierDiscounts,
  preordersApart,
  dayHours,
  laterCosts,
  removedTaxPayments,
  earlierStockInLedger,
  sentOrders,
  correctedExtras,
  debtsSinceBackup,
  lastImports,
  lookedAt,
  correctedDeliveries,
  filesApart,
  automaticRoutes,
  productFiles,
  voidedCustomerPayments,
  shortCardCodes,
  auditedRecords,
  countersDeliveries,
  pointsWithoutCents,
  sharedProductFiles,
  unpaidLeaveInCorrections,
]);

/**
 * Lets a list through only if its ids are 1, 2, 3 and so on, without a gap, a duplicate or a swap.
 * Nothing is sorted: the array itself is the order, and an id that does not fit it is reported,
 * not moved. An empty list passes. This has to stay a function declaration, which exists before
 * the statements of the module run. MIGRATIONS calls it further up while the module loads, and a
 * const holding an arrow function would not be initialised by then and would throw.
 */
function inOrder(migrations: Migration[]): Migration[] {
  // Goes from the front, so the error names the first place that does not fit, and everything
  // before it is right. The migration named is not always the one to move. Were 7 left out, id 8
  // would stand at place 7 and be named, although 8 itself is in order. Were 3 and 4 swapped, the
  // message would name id 4 at place 3.
  migrations.forEach(({ id, name }, index) => {
    // Indexes start at 0 and ids at 1, so id 155 belongs at index 154. This one comparison finds
    // every kind of disorder: a second 5 right after the first stands at place 6, and a gap moves
    // all later ids forward by one place. Only the id is compared; the name is there for the
    // message. Callers rely on the match when they take the length of the list for the newest
    // version, as the tests do with the current version that runMigrations returns.
    if (id !== index + 1) throw new Error(`Migration ${id} ${name} stands at place ${index + 1}`);
  });
  // The same array that came in, neither copied nor frozen. That MIGRATIONS can't be changed is a
  // matter of its readonly type, which is checked when compiling and not while running. Whoever
  // needs fewer migrations takes a slice, which leaves this array whole.
  return migrations;
}
