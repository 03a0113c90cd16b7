/*
 * Renders a client's body measurements as a printable card. The head holds the house, the client,
 * the details of the measurement version and a QR code, followed by a grid of values and a box for
 * notes. The grid is exported separately and needs only a unit and values, so it doesn't depend on
 * the rest of the card. Both use unitOf, which keeps the unit in the details line and in the grid
 * the same.
 */
import { type HtmlContent, html } from '../../../../shared/html.ts';
import type { Translator } from '../../../../shared/i18n/translator.ts';
import type { PaperSize } from '../../../../shared/settings/receipt.ts';
import { type DocumentDates, type DocWords, docWords } from '../docWords.ts';
import { dotted, line, typed } from '../page.ts';
import { head, heading, page, qrCode } from './page.ts';

type Text = string | null;

export type Measurement = { label: string; value: number };

export type MeasurementCardInput = {
  house: { name: string; phone?: Text };
  client: { name: string; code: string; phone?: Text };
  /** Whose measurements they are. */
  profile: string;
  garment?: Text;
  version: { version_no: number; unit: string; measured_at: string; measured_by_name?: Text; notes?: Text };
  values: readonly Measurement[];
};

export function renderMeasurementCard(
  { house, client, profile, garment, version, values }: MeasurementCardInput,
  paper?: PaperSize | null,
  t?: Translator | null,
  dates?: DocumentDates,
): string {
  const words = docWords(t, dates);
  const { T, ltr, date } = words;
  // Garment and measurer are optional and pass a falsy part when absent; version, date and unit
  // are always given.
  const details = dotted(
    garment && typed(garment),
    T('printing.fashion.version', { version: version.version_no }),
    typed(date(version.measured_at)),
    version.measured_by_name && T('printing.fashion.measured_by', { name: version.measured_by_name }),
    T(`printing.fashion.unit_${unitOf(version)}`),
  );
  const lines = [
    line('muted', house.phone && ltr(house.phone)),
    heading(dotted(typed(client.name), typed(profile))),
    line('muted', dotted(ltr(client.code), client.phone && ltr(client.phone))),
    line('muted', details),
  ];
  // The QR code carries the client's code alone, not the profile or version, so cards of different
  // versions for one client hold the same code.
  const body = [
    head(house, lines, qrCode(client.code, 90)),
    measurementGrid({ unit: version.unit, values }, words),
    line('box', version.notes && [line('strong', T('printing.fashion.notes')), typed(version.notes)]),
  ];
  return page(words, T('printing.fashion.measurements_title', { name: client.name }), body, paper);
}

export function measurementGrid(
  measured: { unit: string; values: readonly Measurement[] },
  { ltr }: DocWords,
): HtmlContent {
  // Values are printed as they were stored, without conversion: 38 with unit 'cm' reads "38 cm".
  // An empty list still yields the box, without rows.
  const cells = measured.values.map(({ label, value }) =>
    line('row', html`${typed(label)} <b class="amount">${ltr(`${value} ${unitOf(measured)}`)}</b>`),
  );
  return line('box measurements', cells);
}

/**
 * Narrows free text to the two units that have a translation key. Whatever isn't exactly 'cm',
 * including 'CM', is labelled as inches.
 */
function unitOf({ unit }: { unit: string }): 'cm' | 'in' {
  return unit === 'cm' ? 'cm' : 'in';
}
