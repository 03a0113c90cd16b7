/** What the writers of e-mails build their content from. */

import type { TimeZone } from '../../../../shared/days.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { ReceiptSettings } from '../../../../shared/settings/receipt.ts';
import type { Tables } from '../../../db/tables.ts';
import { dateLocale, formatMoment } from '../docWords.ts';
import { modifierSummary, qty } from '../format.ts';
import { businessContact, type DocumentOrganization } from '../letterhead.ts';
import type { EmailBrand, EmailTable } from './content.ts';

export function emailBrand(
  organization: DocumentOrganization,
  settings?: Pick<ReceiptSettings, 'address' | 'phone' | 'tax_id' | 'show_tax_id'> | null,
): EmailBrand {
  return {
    name: organization.name,
    email: organization.email ?? null,
    ...businessContact(organization, settings),
    ...(settings?.show_tax_id === false && { tax_id: null }),
  };
}

export function dates(t: Translator, businessLocale: string | null | undefined, timeZone?: TimeZone) {
  const locale = dateLocale(t, businessLocale || 'en');
  return {
    dateTime: (moment: string) =>
      formatMoment(moment, locale, { dateStyle: 'medium', timeStyle: 'short' }, timeZone),
    dayOf: (moment: string) => formatMoment(moment, locale, { dateStyle: 'medium' }, timeZone),
    /** A day of the calendar, which no time zone moves. */
    day: (day: string | null | undefined) =>
      day ? formatMoment(day.slice(0, 10), locale, { dateStyle: 'medium' }, null) : '—',
  };
}

type SaleLine = Pick<Tables['sale_items'], 'name' | 'quantity' | 'unit_price' | 'line_total'> &
  Partial<Pick<Tables['sale_items'], 'discount_amount' | 'modifiers_json' | 'note'>> & {
    serials?: readonly string[];
  };

export function saleLinesTable(
  { t }: Translator,
  lines: readonly SaleLine[],
  money: (amount: number) => string,
  locale?: string,
): EmailTable {
  return {
    columns: [
      { label: t('printing.receipt.item') },
      { label: t('printing.receipt.qty'), align: 'center' },
      { label: t('printing.receipt.price'), align: 'end' },
      { label: t('printing.receipt.amount'), align: 'end' },
    ],
    rows: lines.map((line) => {
      const notes = [
        modifierSummary(line.modifiers_json, money),
        line.discount_amount && `${t('printing.receipt.discount')} −${money(line.discount_amount)}`,
        line.serials?.join(', '),
        line.note,
      ];
      return {
        cells: [line.name, qty(line.quantity, locale), money(line.unit_price), money(line.line_total)],
        note: notes.filter(Boolean).join(' · ') || null,
      };
    }),
  };
}

/** The entries that apply, of a list written with `condition && entry`. */
export function present<Entry>(entries: readonly (Entry | false | '' | null | undefined)[]): Entry[] {
  return entries.filter((entry): entry is Entry => Boolean(entry));
}
