import { storedText } from './refusals.ts';

/** A line of a stored sale, or of a cart. */
type Line = { name: string; source_kind?: string | null; source?: object | null };

/** What was sold on a line. The lines of trade work have the program's own words, which are stored in English. */
export function lineName({ name, source_kind, source }: Line): string {
  return (source_kind ?? source) ? storedText(name) : name;
}
