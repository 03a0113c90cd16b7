/** The product form's fields for the columns that have another name there. */
export const FIELDS: Record<string, string> = {
  markup: 'pricing_rule',
  margin: 'pricing_rule',
  price_rule: 'pricing_rule',
  active: 'is_active',
};
