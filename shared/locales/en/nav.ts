/*
 * Gathers the English texts of the navigation: labels and hints taken from the navigation table,
 * labels that the fashion design profile words in its own way, and search words written out by
 * hand. Labels and hints are changed in their tables, and only the search words are edited here.
 */
import { fashionDesignProfile } from '../../business/profiles/fashionDesign.ts';
import { NAV_ITEMS } from '../../navigation/navItems.ts';
import { textsFrom, textsFromWords } from './fromTables.ts';

/**
 * One navigation item yields two texts: the key 'sales' gives 'nav.sales' from its label and
 * 'nav.hint.sales' from its hint. A profile item without a labelKey returns an empty list and so
 * adds no text. The search words are plain words separated by spaces, not sentences. Their keys
 * end in the page's address, slash and hyphen included, as in 'inventory/counts' and 'gift-cards',
 * so a page that moves needs its key changed as well.
 */
export const nav = {
  ...textsFrom(NAV_ITEMS, (item) => [
    [`nav.${item.key}`, item.label],
    [`nav.hint.${item.key}`, item.hint],
  ]),
  ...textsFromWords(fashionDesignProfile.nav, (item) => (item.labelKey ? [[item.labelKey, item.label]] : [])),
  // Further words under which the search finds a page, by its address.
  'nav.search_terms.sales': 'return refund exchange receipt reprint void',
  'nav.search_terms.products': 'price item goods barcode',
  'nav.search_terms.inventory': 'stock level adjust damage expiry',
  'nav.search_terms.purchases': 'order reorder buy delivery',
  'nav.search_terms.customers': 'client debt owing',
  'nav.search_terms.invoices': 'quotation estimate proforma',
  'nav.search_terms.suppliers': 'vendor wholesaler',
  'nav.search_terms.expenses': 'bill rent electricity water fuel spending',
  'nav.search_terms.cash': 'drawer float till close day',
  'nav.search_terms.accounting': 'accountant ledger books profit balance',
  'nav.search_terms.promotions': 'offer discount deal coupon happy hour',
  'nav.search_terms.users': 'new user staff employee cashier manager accountant password pin',
  'nav.search_terms.inventory/counts': 'stocktake recount',
  'nav.search_terms.gift-cards': 'voucher',
  'nav.search_terms.payroll': 'wages salary payslip',
} as const;
