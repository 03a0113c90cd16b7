import { storedText } from './refusals.ts';

/** What was sold on a line. The lines of trade work have the program's own words, which are stored in English. */
export function lineName({ name, source_kind }: { name: string; source_kind: string | null }): string {
  return source_kind ? storedText(name) : name;
}
