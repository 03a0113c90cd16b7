/** What the splash says in turn, the same in every language. */
export const CAPTIONS = [
  'Sell Faster, Manage Easily',
  'Grow Your Sales, Know Your Profits',
  'Every Sale Counted, Every Penny Tracked',
  'Stock Smarter, Never Run Out',
  'Serve More Customers, Wait Less',
  'Your Whole Shop on One Screen',
  'Shorter Queues, Happier Customers',
  'Know What Sells, Stock What Matters',
  'Close the Day in Minutes',
  'Keeps Selling, Even Offline',
  'Receipts in a Tap',
  'Track Every Shift, Trust Every Till',
  'From First Sale to Final Report',
  'Clear Reports, Confident Decisions',
  'Loyal Customers, Lasting Growth',
  'Less Paperwork, More Selling',
  'Spot Your Best Sellers at a Glance',
  'Keep Your Cash Drawer Honest',
  'Built for Busy Counters',
  'Count Stock, Not Hours',
  'Every Branch, One View',
  'Sell More, Stress Less',
] as const;

/**
 * The splash takes both caption and colour by the same running number, each modulo its own length.
 * With 22 captions and 7 colours the pairs shift each round: the caption at 0 has colour 0 on turn
 * 0 and colour 1 on turn 22. Both themes need at least one colour.
 */
export const CAPTION_COLOURS = {
  dark: ['#94ffb4', '#7dd3fc', '#fdba74', '#c4b5fd', '#fde68a', '#f9a8d4', '#5eead4'],
  light: ['#15803d', '#0369a1', '#c2410c', '#6d28d9', '#a16207', '#be185d', '#0f766e'],
} as const;
