/**
 * The kit's own texts, until the screens' translator takes its place: the same `t`, the same keys.
 */
const texts: Record<string, string> = {
  'common.actions.add_new': 'Add new…',
  'common.actions.apply': 'Apply',
  'common.actions.cancel': 'Cancel',
  'common.actions.clear_search': 'Clear search',
  'common.actions.close': 'Close',
  'common.actions.confirm': 'Confirm',
  'common.actions.create_named': 'Create “{name}”',
  'common.actions.dismiss': 'Dismiss',
  'common.actions.next': 'Next',
  'common.actions.previous': 'Previous',
  'common.actions.try_again': 'Try again',
  'common.combobox.add_new': 'Add new…',
  'common.combobox.more': '{count} more — keep typing to narrow the list',
  'common.combobox.use_typed': 'Press Enter to use “{text}”',
  'common.confirm.type_to_confirm': 'Type "{text}" to confirm',
  'common.date_range.between': '{from} → {to}',
  'common.date_range.custom': 'Custom range',
  'common.date_range.from': 'From',
  'common.date_range.to': 'To',
  'common.date_range.today': 'Today',
  'common.date_range.yesterday': 'Yesterday',
  'common.date_range.last_days': 'Last {count} days',
  'common.image_source.wait_for_upload': 'Wait for the picture to finish uploading',
  'common.image_viewer.open': 'View picture larger',
  'common.image_viewer.reset': 'Fit to screen',
  'common.image_viewer.title': 'Picture',
  'common.image_viewer.zoom_in': 'Zoom in',
  'common.image_viewer.zoom_out': 'Zoom out',
  'common.pagination.pages': '{page} / {pages}',
  'common.pagination.per_page': 'Rows per page',
  'common.pagination.range': '{from}–{to} of {total}',
  'common.password.hide': 'Hide password',
  'common.password.show': 'Show password',
  'common.placeholder.choose': 'Choose…',
  'common.placeholder.search': 'Search…',
  'common.state.did_not_work': 'That did not work',
  'common.state.loading': 'Loading…',
  'common.state.nothing_matches': 'Nothing matches',
  'common.state.searching': 'Searching…',
};

type Params = Readonly<Record<string, string | number>>;

/**
 * Hands the key over as its own fallback, so an unknown key shows up on screen as itself rather
 * than as a blank.
 */
function t(key: string, params?: Params): string {
  return tk(key, params, key);
}

/** As `t`, with a text for a key that no catalogue has. */
function tk(key: string, params: Params = {}, fallback: string): string {
  // `Object.hasOwn` keeps a key such as "toString" from finding what every object inherits.
  const text = Object.hasOwn(texts, key) ? texts[key]! : fallback;
  // With `page` 2 and `pages` 5, "{page} / {pages}" becomes "2 / 5". A placeholder without a value
  // stays as written, while 0 and an empty text are filled in. The replacement is a function so
  // that a "$&" inside a value is printed literally. A fallback text has its placeholders filled
  // the same way.
  return text.replace(/\{(\w+)\}/g, (whole, name: string) => String(params[name] ?? whole));
}

/**
 * Built once for the module, so `t` and `tk` keep their identity between renders and can stand in
 * dependency lists without setting off effects.
 */
const translator = { t, tk, lang: 'en', locale: 'en' };

/**
 * Reads no state or context and returns the same object on each call, so it never causes a render
 * by itself.
 */
export function useT(): typeof translator {
  return translator;
}
