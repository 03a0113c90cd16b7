/*
 * Turns the brief's figures into words in two ways. renderBrief builds the title and body on this
 * computer from translated lines, with real names and formatted amounts. summariseBrief asks the
 * relay for a short text instead: it masks the figures before they are sent and puts the names
 * back into the reply.
 */
import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { AppSettings } from '../../../../shared/settings/settings.ts';
import type { Masker } from '../masker.ts';
import { type AiRelay, newTurnId, relayStep } from '../relay.ts';
import { businessLine } from '../relayContext.ts';
import { moneyOf } from '../tools/shaping.ts';
import type { BriefFigures } from './figures.ts';

/** A smaller change, in percent, is about usual. */
const NOTABLE_CHANGE = 5;

export function renderBrief(figures: BriefFigures, settings: AppSettings, { t, tk, locale }: Translator) {
  const money = moneyOf({ settings }, settings.locale);
  const { sales_count: count, usual_takings, change_percent: change, findings } = figures;
  // A plain date is read as midnight UTC, so the weekday is taken in UTC too; west of it, local
  // time would name the day before.
  const weekday = new Date(figures.day).toLocaleDateString(locale, { weekday: 'long', timeZone: 'UTC' });
  const lines = [
    count > 0
      ? t('ai.brief.takings', { weekday, amount: money(figures.takings), count })
      : t('ai.brief.no_sales', { weekday }),
  ];
  // The comparison needs sales on the day and a usual figure other than zero. A change of -4 reads
  // as about usual and -5 as below usual; the sign picks the wording, so the percentage is shown
  // without it.
  if (count > 0 && usual_takings !== null && change !== null) {
    const [usual, percent] = [money(usual_takings), Math.abs(change)];
    lines.push(
      percent < NOTABLE_CHANGE
        ? t('ai.brief.about_usual', { weekday, usual })
        : t(change > 0 ? 'ai.brief.above_usual' : 'ai.brief.below_usual', { weekday, usual, percent }),
    );
  }
  for (const owed of ['owed_to_you', 'owed_to_suppliers'] as const) {
    // A balance of zero or less gets no line.
    if (figures[owed] > 0) lines.push(t(`ai.brief.${owed}`, { amount: money(figures[owed]) }));
  }
  lines.push('', t(findings.length > 0 ? 'ai.brief.attention' : 'ai.brief.nothing'));
  for (const { title, title_msg, detail, detail_msg } of findings) {
    // An empty detail stays an empty string, so the bullet ends after its title without a stray
    // full stop.
    const more = detail && `. ${tk(detail_msg.key, detail_msg.params, detail)}`;
    lines.push(`• ${tk(title_msg.key, title_msg.params, title)}${more}`);
  }
  if (figures.drafts_waiting > 0) lines.push('', t('ai.brief.drafts', { count: figures.drafts_waiting }));
  if (figures.staff_findings > 0) lines.push(t('ai.brief.staff_findings', { count: figures.staff_findings }));
  lines.push('', t('ai.brief.footer'));
  return {
    title: t('ai.brief.title', { business: settings.business_name || 'Zorvaline', date: figures.date }),
    body: lines.join('\n'),
  };
}

/** Three sentences that the relay writes from the masked figures. */
export async function summariseBrief(
  relay: AiRelay,
  masker: Masker,
  figures: BriefFigures,
  settings: AppSettings,
  language: string,
): Promise<string | null> {
  const request = `Write three short sentences for the owner's morning brief from these figures only. Money is in minor units of ${settings.currency}. Do not add any figure that is not here.`;
  // With no tools on offer, one step is the whole turn.
  const { text } = await relayStep(relay, {
    turn_id: newTurnId('b'),
    step: 1,
    purpose: 'brief',
    context: `${businessLine(settings)}. Answer in the language with code "${language}".`,
    messages: [
      {
        role: 'user',
        content: [{ type: 'text', text: `${request}\n${JSON.stringify(masker.value(figures))}` }],
      },
    ],
    tools: [],
  });
  // Names come back before the text is trimmed. A reply of nothing but spaces becomes null, so the
  // caller can tell that there is no summary.
  return masker.reveal(text).trim() || null;
}
