export const errorsCatalogue = {
  'errors.import.price_rule_twice':
    'Use one of markup, margin, markup_amount or margin_amount, not {columns}.',
  'errors.import.unknown_location':
    'No store or warehouse called “{value}”. Use a name or code from Settings › Branches, or leave the column blank.',
  'errors.catalog.margin_too_high': 'A margin must be under 100%.',
} as const;
