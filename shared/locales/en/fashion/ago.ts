/**
 * A count of 1 gives “1 day ago”, 5 gives “5 days ago”; # prints the count.
 */
export const fashionAgo = {
  'fashion.ago.never': 'never',
  'fashion.ago.today': 'today',
  'fashion.ago.yesterday': 'yesterday',
  'fashion.ago.days': '{count, plural, one {# day ago} other {# days ago}}',
  'fashion.ago.months': '{count, plural, one {# month ago} other {# months ago}}',
} as const;
