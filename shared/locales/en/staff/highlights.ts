/*
 * Derives the texts for the built-in captions from the shared caption table instead of repeating
 * them here. The table supplies both the identifiers and the wording, so an edit there reaches
 * these texts without a change in this module.
 */
import { BUILT_IN_CAPTIONS } from '../../../signIn/design.ts';
import { textsFrom } from '../fromTables.ts';

/**
 * Each caption yields two entries that share its id: an id of "x" gives
 * "staff.license.highlight.x.title" and "staff.license.highlight.x.body". Ids must therefore be
 * unique, or two captions would claim the same pair of keys. Renaming an id renames both keys,
 * which would leave behind translations stored under the old ones.
 */
export const staffHighlights = textsFrom(BUILT_IN_CAPTIONS, (caption) => [
  [`staff.license.highlight.${caption.id}.title`, caption.title],
  [`staff.license.highlight.${caption.id}.body`, caption.body],
]);
