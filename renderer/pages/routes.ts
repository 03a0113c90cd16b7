import type { PageRoute } from '../core/pages.ts';

/**
 * Every page of the signed-in program, one a line. Its menu entry shows as soon as it stands here. The page's file
 * exports its component as the default; it loads when it is first opened.
 */
// biome-ignore format: one page a line, so that additions never meet
export const ROUTES: readonly PageRoute[] = [
  { path: '/', page: () => import('./dashboard/Dashboard.tsx') },
  { path: '/accounting', page: () => import('./ledger/AccountingPage.tsx') },
  { path: '/reports', page: () => import('./reports/ReportsPage.tsx') },
  { path: '/account', page: () => import('./users/account/AccountPage.tsx'), guard: {} },
  { path: '/approvals', page: () => import('./approvals/ApprovalsPage.tsx'), guard: {} },
  { path: '/api-keys', page: () => import('./apiKeys/ApiKeysPage.tsx') },
  { path: '/audit', page: () => import('./audit/AuditPage.tsx') },
  { path: '/users', page: () => import('./users/UsersPage.tsx') },
  { path: '/cash', page: () => import('./cash/CashPage.tsx') },
  { path: '/gift-cards', page: () => import('./giftCards/GiftCardsPage.tsx') },
  { path: '/invoices/:id?', page: () => import('./quotes/QuotesPage.tsx') },
  { path: '/customers/:id?', page: () => import('./customers/CustomersPage.tsx') },
  { path: '/inventory', page: () => import('./inventory/InventoryPage.tsx') },
  { path: '/inventory/batches/manage', page: () => import('./inventory/batches/BatchesPage.tsx') },
  { path: '/inventory/conversions', page: () => import('./inventory/UnitConversionsPage.tsx') },
  { path: '/inventory/counts', page: () => import('./inventory/counts/CountsPage.tsx') },
  { path: '/inventory/history', page: () => import('./inventory/history/StockHistoryPage.tsx') },
  { path: '/inventory/transfers/:action?', page: () => import('./inventory/transfers/TransfersPage.tsx') },
  { path: '/labels', page: () => import('./labels/LabelsPage.tsx') },
  { path: '/pos', page: () => import('./pos/Pos.tsx') },
  { path: '/products/:id?', page: () => import('./catalogue/ProductsPage.tsx') },
  { path: '/promotions', page: () => import('./catalogue/promotions/PromotionsPage.tsx') },
  { path: '/restaurant', page: () => import('./restaurant/floor/RestaurantPage.tsx') },
  { path: '/restaurant/orders/:id?', page: () => import('./restaurant/RestaurantOrdersPage.tsx') },
  { path: '/kds', page: () => import('./restaurant/kitchen/KitchenDisplay.tsx') },
  { path: '/order-ahead', page: () => import('./restaurant/qr/OrderAheadPage.tsx') },
  { path: '/sales', page: () => import('./sales/SalesPage.tsx') },
  { path: '/sales/:id', page: () => import('./sales/SalePage.tsx') },
  { path: '/payments', page: () => import('./sales/PaymentsPage.tsx') },
  { path: '/deliveries', page: () => import('./sales/DeliveriesPage.tsx') },
  { path: '/purchases', page: () => import('./purchases/PurchasesPage.tsx') },
  { path: '/purchases/new', page: () => import('./purchases/NewOrderPage.tsx'), guard: { module: 'purchasing', permission: 'purchase.create' } },
  { path: '/purchases/:id', page: () => import('./purchases/OrderPage.tsx') },
  { path: '/suppliers/:id?', page: () => import('./suppliers/SuppliersPage.tsx') },
  { path: '/expenses', page: () => import('./expenses/ExpensesPage.tsx') },
  { path: '/cheques', page: () => import('./cheques/ChequesPage.tsx') },
  { path: '/waiter', page: () => import('./waiters/WaiterPage.tsx') },
  { path: '/waiters', page: () => import('./waiters/WaitersPage.tsx') },
  { path: '/settings/*', page: () => import('./settings/SettingsPage.tsx') },
];
