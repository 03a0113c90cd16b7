/**
 * English texts for the display that faces the customer, from the welcome through the list of
 * items to the thanks and the change. They speak to the customer and not to the cashier. 'paid'
 * and 'change' carry their {amount} inside the sentence, whereas 'you_save', 'tax' and 'total' are
 * bare labels without a figure.
 */
export const posDisplay = {
  'pos.display.practice': 'Practice: nothing is being sold',
  'pos.display.window_title': 'Customer Display',
  'pos.display.welcome': 'Welcome',
  'pos.display.serving': 'Serving {customer}',
  'pos.display.scan_hint': 'Your items will show here.',
  'pos.display.items': 'Your items',
  'pos.display.thank_you': 'Thank you',
  'pos.display.paid': 'Paid {amount}',
  'pos.display.change': 'Your change {amount}',
  'pos.display.you_save': 'You save',
  'pos.display.tax': 'Tax',
  'pos.display.total': 'Total',
} as const;
