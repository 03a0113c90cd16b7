/**
 * The reads that `longRead` can run in a worker thread. Each is an ordinary synchronous service function that takes
 * the context first. Its arguments and its answer are plain data, and it has no `platform()`.
 */
// biome-ignore format: one read a line, so that additions never meet
export const LONG_READS = {
  'accounting.accountLedger': async () => (await import('../../services/ledger/accountLedger.ts')).accountLedger,
  'accounting.accounts': async () => (await import('../../services/ledger/accounts.ts')).listAccounts,
  'accounting.balanceSheet': async () => (await import('../../services/ledger/statements.ts')).balanceSheet,
  'accounting.journal': async () => (await import('../../services/ledger/journal.ts')).listJournal,
  'accounting.profitLoss': async () => (await import('../../services/ledger/statements.ts')).profitAndLoss,
  'accounting.tree': async () => (await import('../../services/ledger/statements.ts')).accountTree,
  'accounting.trialBalance': async () => (await import('../../services/ledger/statements.ts')).trialBalance,
  'audit.list': async () => (await import('../../services/users/auditLog.ts')).listAudit,
  'customers.exportCsv': async () => (await import('../../services/customers/customerList.ts')).exportCustomersCsv,
  'customers.get': async () => (await import('../../services/customers/customers.ts')).getCustomer,
  'customers.history': async () => (await import('../../services/customers/customers.ts')).customerHistory,
  'giftcards.batches': async () => (await import('../../services/giftCards/batches.ts')).listBatches,
  'giftcards.list': async () => (await import('../../services/giftCards/cards.ts')).listCards,
  'invoices.list': async () => (await import('../../services/quotes/quotes.ts')).listInvoices,
  'inventory.levels': async () => (await import('../../services/inventory/levels.ts')).listLevels,
  'inventory.lowStock': async () => (await import('../../services/inventory/levels.ts')).lowStock,
  'inventory.movements': async () => (await import('../../services/inventory/movementList.ts')).listMovements,
  'labels.render': async () => (await import('../../services/printing/labels/productLabels.ts')).renderLabels,
  'notifications.eventEmails': async () => (await import('../../services/cycle/emails/eventEmail.ts')).eventEmails,
  'payments.exportCsv': async () => (await import('../../services/receivables/paymentList.ts')).exportPaymentsCsv,
  'receivables.statements': async () => (await import('../../services/receivables/statements.ts')).statementHtml,
  'payments.list': async () => (await import('../../services/receivables/paymentList.ts')).listPayments,
  'products.labelHtml': async () => (await import('../../services/printing/labels/productLabels.ts')).shelfLabels,
  'products.list': async () => (await import('../../services/catalogue/products.ts')).listProducts,
  'purchasing.importLines': async () => (await import('../../services/purchasing/importLines.ts')).matchImportedLines,
  'purchasing.ordersCsv': async () => (await import('../../services/purchasing/exports.ts')).purchaseOrdersCsv,
  'purchasing.reorderSuggestions': async () => (await import('../../services/purchasing/reorder.ts')).reorderSuggestions,
  'suppliers.get': async () => (await import('../../services/purchasing/supplierHistory.ts')).getSupplier,
  'sales.export': async () => (await import('../../services/sales/exports.ts')).exportSalesCsv,
  'sales.list': async () => (await import('../../services/sales/list.ts')).listSales,
  'sales.summary': async () => (await import('../../services/sales/list.ts')).salesSummary,
  'staff.commission': async () => (await import('../../services/staff/commissions.ts')).commissionReport,
};
