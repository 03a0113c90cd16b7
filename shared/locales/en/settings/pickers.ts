/**
 * Wording for lists where people tick several entries and can narrow them by searching. Texts come
 * in pairs: one for the whole list and one for when only part of it is on view, so a change to
 * either wording usually belongs in its partner too. Names in braces are slots filled by key, and
 * a renamed slot no longer matches the value passed for it. With picked 3, total 12 and shown 5,
 * the longer count reads "3 of 12 selected, 5 shown".
 */
export const settingsPickers = {
  'settings.pickers.chosen': '{picked} of {total} selected',
  'settings.pickers.chosen_shown': '{picked} of {total} selected, {shown} shown',
  'settings.pickers.choose_all': 'Select all',
  'settings.pickers.choose_shown': 'Select these',
  'settings.pickers.clear_all': 'Clear all',
  'settings.pickers.clear_shown': 'Clear these',
  'settings.pickers.search_categories': 'Search categories',
  'settings.pickers.no_categories_match': 'No categories match.',
  'settings.pickers.included_with_parent': 'Included with its parent category',
} as const;
