export const nav = {
  'nav.promotions': 'Promotions',
  'nav.stock_issues': 'Stock Issues',
  'nav.hint.stock_issues': 'Stock asked for from the store, handed over and signed for',
  'nav.warehouse': 'Warehouse',
  'nav.hint.warehouse': 'Zones, bins and put-away',
  'nav.unit_conversions': 'Units & conversions',
  'nav.hint.unit_conversions':
    'The units each product is bought, issued and used in: a crate of 24, a cup of a bag',
  'nav.gift_cards': 'Gift cards',
  'nav.hint.gift_cards': 'Cards and vouchers the shop has already been paid for',
  'nav.invoices': 'Quotes',
  'nav.hint.invoices': 'Quotes raised before a sale, and what is still outstanding',
  'nav.cash': 'Cash & Shifts',
} as const;
