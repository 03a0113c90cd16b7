/*
 * Holds what the staff e-mails share: the sender's brand, the formatting of money, moments and
 * numbers, and the rule that a fact without a value is left out. `formatting` reads the settings
 * once and returns a set of functions that a layout uses for its whole text, so that one e-mail
 * keeps to one locale and time zone.
 */
import type { Translator } from '../../../../shared/i18n/translator.ts';
import { usableLocale } from '../../../../shared/i18n/usableLocale.ts';
import type { ServiceContext } from '../../../context.ts';
import type { Tables } from '../../../db/tables.ts';
import { dateLocale, docWords } from '../../documents/docWords.ts';
import type { EmailBrand, EmailFact, EmailSpec } from '../../documents/email/content.ts';
import { dates, emailBrand } from '../../documents/email/parts.ts';
import { moneyText } from '../../settings/moneyText.ts';
import { getSettings } from '../../settings/settings.ts';

/** What one kind of staff e-mail says. Its headline is also the subject. */
export type EmailContent = Pick<
  EmailSpec,
  'headline' | 'intro' | 'preheader' | 'summary' | 'blocks' | 'closing'
>;

/**
 * The organization with the lowest id gives the brand. A shop without one falls back to the
 * business name in its settings.
 */
export function businessBrand({ db }: ServiceContext): EmailBrand {
  const { business_name, receipt } = getSettings(db);
  const organization = db
    .prepare<Tables['organizations']>('SELECT * FROM organizations ORDER BY id LIMIT 1')
    .get();
  return emailBrand(organization ?? { name: business_name }, receipt);
}

export type Formatting = ReturnType<typeof formatting>;

export function formatting({ db }: ServiceContext, translator: Translator) {
  const settings = getSettings(db);
  const locale = usableLocale(settings.locale);
  const { dateTime } = dates(translator, locale, settings.timezone);
  // Up to three decimals, so 1.2345 kg isn't written out in full, while 2 stays 2.
  const numbers = new Intl.NumberFormat(dateLocale(translator, locale), { maximumFractionDigits: 3 });
  const { ltr } = docWords(translator);
  return {
    translator,
    locale,
    t: translator.t,
    /** `sign` stays in front of the amount in right-to-left text too. */
    money: (amount: number, sign = '') => ltr(sign + moneyText(db, amount)),
    // A missing moment becomes a dash, which is text, so `knownFacts` keeps the line.
    when: (moment: string | null) => (moment ? dateTime(moment) : '—'),
    num: (value: number) => numbers.format(value),
  };
}

/** The facts that have a value. */
export function knownFacts(
  ...facts: (readonly [label: string, value: string | null | undefined | false])[]
): EmailFact[] {
  // The test is on the text, so null, false and '' drop out, but '0' stays.
  return facts.flatMap(([label, value]): EmailFact[] => (value ? [[label, value]] : []));
}

/**
 * The branch name goes before the warehouse name. A null id matches no row, so the search moves on
 * to the next name, and the outer SELECT still returns one row, which is why `!` holds.
 */
export function outletOf(
  { db }: ServiceContext,
  branchId: number | null,
  warehouseId: number | null,
): string | null {
  return db
    .prepare<{ name: string | null }>(
      'SELECT COALESCE((SELECT name FROM branches WHERE id = ?), (SELECT name FROM warehouses WHERE id = ?)) AS name',
    )
    .get(branchId, warehouseId)!.name;
}
