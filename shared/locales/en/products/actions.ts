/** What is done with selected products, and what their details say. */
export const productActions = {
  'products.bulk_select.one': 'Select {name}',
  'products.bulk_select.all': 'Select all on this page',
  'products.bulk_select.count': '{count, plural, other {# selected}}',
  'products.bulk_select.clear': 'Clear selection',
  'products.details.pricing': 'Price',
  'products.details.stock': 'Stock',
  'products.details.on_hand': 'In stock',
  'products.details.reorder_at': 'Reorder level',
  'products.details.barcodes': 'Other barcodes',
  'products.details.about': 'Details',
  'products.actions.adjust': 'Set stock',
  'products.actions.purchase': 'Order',
  'products.actions.transfer': 'Transfer',
  'products.actions.count': 'Count',
  'products.actions.count_title': '{count, plural, one {Count # product} other {Count # products}}',
  'products.actions.count_message':
    '{count, plural, one {This starts a stock count of only this product} other {This starts a stock count of only these products}}, and opens its count sheet.',
  'products.actions.labels': 'Labels',
  'products.actions.delete_title': '{count, plural, one {Delete # product?} other {Delete # products?}}',
  'products.actions.delete_message':
    '{count, plural, one {If it was ever sold or is in stock, it stays in your books and only becomes inactive.} other {Those that were ever sold or are in stock stay in your books and only become inactive.}}',
  'products.actions.still_in_stock':
    'There is still stock. If those goods are gone, set it to 0 first: stock counts leave out inactive products.',
  'products.actions.deleted': '{count, plural, one {# product removed} other {# products removed}}',
  'products.actions.delete_failed':
    '{count, plural, one {# product could not be removed} other {# products could not be removed}}',
  'products.actions.adjust_title': '{count, plural, one {Stock of # product} other {Stock of # products}}',
  'products.actions.adjust_apply':
    '{count, plural, =0 {Apply} one {Change # product} other {Change # products}}',
  'products.actions.adjusted':
    '{count, plural, one {Stock of # product changed} other {Stock of # products changed}}',
  'products.actions.adjust_failed':
    '{count, plural, one {# change did not go through} other {# changes did not go through}}',
  'products.actions.skipped':
    '{count, plural, one {Left out, since it is counted for each variant or not at all: {names}} other {Left out, since they are counted for each variant or not at all: {names}}}',
  'products.actions.set_all': 'The same count for all',
  'products.actions.change_all': 'The same change for all',
  'products.actions.fill_all': 'Fill in',
  'products.actions.change': 'Change by',
  'products.actions.set_hint': 'Count only what is in this warehouse.',
  'products.actions.quantity_for': 'Quantity of {name}',
} as const;
