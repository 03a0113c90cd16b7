/*
 * Builds the English texts of the report catalogue from the report definitions and links, so that
 * titles, descriptions, groups, keywords and column labels are worded there and not repeated here.
 * A first pass over the offered columns picks one shared label for each column key. The exported
 * object then turns the definitions into translation keys and adds a few texts written by hand.
 */
import { REPORT_DEFINITIONS, REPORT_LINKS } from '../../../reports/catalogue/index.ts';
import { offeredColumns } from '../../../reports/columns.ts';
import { slug } from '../../../reports/wording.ts';
import { textsFromWords } from '../fromTables.ts';

/** The first label of each column key serves all reports; a report that words it differently has a text of its own. */
const sharedLabels = new Map<string, string>();
// This loop must finish before the object below is built, which reads the map twice: for the
// shared labels and to find the reports that differ from them.
for (const { key, label } of REPORT_DEFINITIONS.flatMap(({ columns }) => offeredColumns(columns))) {
  // The order of the definitions decides the shared label. If the key total is first labelled
  // "Total" and a later report says "Total due", the shared text stays "Total" and the later
  // report gets a column text under its own key.
  if (!sharedLabels.has(key)) sharedLabels.set(key, label);
}

/**
 * Reports in the same group produce the same group key, with the slug in the key and the group's
 * wording as the text. Missing keywords or a missing actor add no entry, so a lookup of those keys
 * has to allow for their absence. The two texts at the end come after the spreads and therefore
 * win over a generated text with the same key.
 */
export const reportsCatalogue = {
  ...textsFromWords(
    [...REPORT_DEFINITIONS, ...REPORT_LINKS],
    ({ key, title, description, group, keywords }) => [
      [`reports.${key}.title`, title],
      [`reports.${key}.description`, description],
      [`reports.group.${slug(group)}`, group],
      ...(keywords ? [[`reports.${key}.keywords`, keywords.join(', ')] as const] : []),
    ],
  ),
  ...textsFromWords(REPORT_DEFINITIONS, ({ actor }) =>
    actor ? [[`reports.actor.${slug(actor)}`, actor]] : [],
  ),
  ...textsFromWords(sharedLabels, ([key, label]) => [[`reports.column.${key}`, label]]),
  ...textsFromWords(REPORT_DEFINITIONS, (report) =>
    offeredColumns(report.columns)
      .filter(({ key, label }) => sharedLabels.get(key) !== label)
      .map(({ key, label }) => [`reports.${report.key}.column.${key}`, label]),
  ),
  'reports.actor.staff': 'Staff member',
  'reports.end_of_day.title': 'End-of-day summary',
} as const;
