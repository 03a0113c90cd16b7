/** What the relay is told about the business, the asker and their screen. None of it names a person. */

import { unescape as percentDecode } from 'node:querystring';

import { WEEKDAY_NAMES, weekdayOf } from '../../../shared/days.ts';
import { viewScope } from '../../../shared/permissions/visibility.ts';
import { VISIBILITY_ENTITIES } from '../../../shared/permissions/visibilityEntities.ts';
import type { AppSettings } from '../../../shared/settings/settings.ts';
import type { SessionUser } from '../../context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import type { Masker } from './masker.ts';
import { isHiddenKey } from './personalData.ts';
import { moneyOf } from './tools/shaping.ts';
import type { ToolContext } from './tools/tool.ts';

export function businessLine({ business_name, business_type }: AppSettings): string {
  return `Business: ${business_name || 'this business'}, trading as ${business_type}`;
}

/**
 * Builds the facts that go with a question, one per line. They tell the model what this person may
 * see, so that it can explain a figure that is limited to their branch or to their own records
 * instead of passing it off as the whole business's.
 */
export function contextLines(asker: SessionUser, tools: ToolContext, language?: string): string {
  const { settings, today } = tools;
  const bracketed = (text: string | null | undefined) => (text ? ` (${text})` : '');
  // The main type is already in the business line, so it is not named twice.
  const others = settings.extra_business_types.filter((type) => type !== settings.business_type).join(', ');
  // The nouns of the records where this person's view is narrower than all. An empty list drops
  // the sentence about their own figures.
  const own = VISIBILITY_ENTITIES.filter(({ key }) => viewScope(asker, key) !== 'all').map(
    ({ noun }) => noun,
  );
  const profit = tools.can('reports.profit') ? 'may see cost and profit' : 'may not see cost or profit';
  // Lines that don't apply come out as false or empty and are filtered away before joining. The
  // sample amount is built in minor units: with 2 decimal places, 1234 * 10 ** 2 is 123400, which
  // is then written as the locale does.
  return [
    `${businessLine(settings)}${bracketed(others && `also ${others}`)}.`,
    `Today is ${WEEKDAY_NAMES[weekdayOf(today)]} ${today}${bracketed(settings.timezone)}.`,
    `Currency: ${settings.currency}${bracketed(settings.currency_symbol)}, ${settings.decimal_places} decimal places. People here read 1,234 units of it as ${moneyOf(tools, settings.locale)(1234 * 10 ** settings.decimal_places)}, so write amounts to them in that way.`,
    `The person asking is a ${asker.roles.join(', ') || 'member of staff'}, who ${profit}.`,
    tools.pinnedBranch && 'They see their own branch only; every figure is for that branch.',
    own.length > 0 &&
      `Figures and lists made from these records hold only this person’s own, not the whole business’s, so say that they are theirs: ${own.join('; ')}.`,
    `Answer in the language with code "${language || asker.language || settings.language || 'en'}" unless they write in another.`,
  ]
    .filter(Boolean)
    .join('\n');
}

/**
 * Describes the screen in one sentence for the model. Free text in it, the address and the filter
 * values, goes through the masker and is then cut, in that order, since a name cut in half might
 * not be recognised. Plus signs become spaces before the percent codes are decoded, so an encoded
 * plus stays a plus.
 */
export function screenNote(context: ChannelData<'ai.send'>['context'], masker: Masker): string {
  if (!context?.screen) return '';
  const { screen, recordType, recordId, report } = context;
  // Decoded first: "?search=Ada+Obi" holds a name too.
  const address = masker.text(percentDecode(screen.replaceAll('+', ' ')));
  const parts = [`They opened the assistant from the screen "${address.slice(0, 200)}"`];
  // Both are needed: a type without a number would not tell the model which record to look up.
  if (recordType && recordId) {
    // Keeps letters, underscores and spaces only, so quotes or line breaks in the type can't
    // change the shape of the sentence.
    parts.push(`showing ${recordType.replace(/[^A-Za-z_ ]/g, '').slice(0, 40)} number ${recordId}`);
  }
  if (report?.key) {
    // Drops empty filters but keeps 0 and false, which are real choices. Hidden keys go before the
    // cut to 12, so they don't use up places.
    const filters = Object.entries(report.filters ?? {})
      .filter(([name, value]) => value !== null && value !== undefined && value !== '' && !isHiddenKey(name))
      .slice(0, 12)
      .map(([name, value]) => {
        // Objects such as a range are written as JSON, since String would give only "[object
        // Object]".
        const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
        return `${name}=${masker.text(text).slice(0, 80)}`;
      });
    // Only letters, digits and underscores of the key survive, so "sales-daily" would come out as
    // "salesdaily".
    parts.push(
      `with the report ${report.key.replace(/\W/g, '')}${filters.length > 0 ? ` (${filters.join(', ')})` : ''}`,
    );
  }
  return `${parts.join(', ')}. When they say "this" or "here" they mean what is on that screen; look it up with the tools rather than assuming.`;
}
