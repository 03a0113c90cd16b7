/**
 * Labels for choosing how a selling price is set: typed, marked up on cost, or by margin on price.
 * The two percentages differ: at a cost of 80, a 25% markup and a 20% margin both give 100.
 */
export const priceRule = {
  'products.price_rule.basis': 'How the selling price is set',
  'products.price_rule.basis_for': 'How the selling price of {name} is set',
  'products.price_rule.manual': 'Typed price',
  'products.price_rule.markup': 'Markup on cost',
  'products.price_rule.margin': 'Margin on price',
  'products.price_rule.value': 'How much',
  'products.price_rule.kind': 'Percentage or amount',
  'products.price_rule.sells_at': 'Sells at {price}',
  'products.price_rule.result': 'Sells at {price} while it costs {cost}. The price follows the cost.',
  'products.price_rule.manual_hint': 'The price stays as typed when the cost changes.',
} as const;
