/*
 * Looks up the translated wording of reports by message keys built from a report's key or from a
 * slug of its English text, and passes the English along as the fallback.
 */
import type { Translator } from '../i18n/translator.ts';
import type { ReportEntry } from './report.ts';

/** "Fashion house" as "fashion_house", for a message key. */
export function slug(english: string): string {
  // A run of other characters becomes one underscore, so at most one is left to strip at either
  // end: "Headcount & Turnover" gives "headcount_turnover".
  return english
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '');
}

export function reportTitle(t: Translator, key: string, english: string): string {
  return t.tk(`reports.${key}.title`, undefined, english);
}

export function reportDescription(t: Translator, { key, description }: ReportEntry): string {
  return t.tk(`reports.${key}.description`, undefined, description);
}

export function reportGroup(t: Translator, group: string): string {
  return t.tk(`reports.group.${slug(group)}`, undefined, group);
}

/**
 * The keywords are translated as one comma-separated text, not word by word.
 */
export function reportKeywords(t: Translator, { key, keywords }: ReportEntry): string {
  return keywords ? t.tk(`reports.${key}.keywords`, undefined, keywords.join(', ')) : '';
}

export function reportActor(t: Translator, actor: string | undefined): string {
  return actor ? t.tk(`reports.actor.${slug(actor)}`, undefined, actor) : t.t('reports.actor.staff');
}
