/*
 * Edits the prefix, digit count and yearly restart of each document series, with a live preview of
 * the next number. The rows are loaded by a query, turned into form values keyed by series, and on
 * saving compared with the loaded rows so that just the changed ones are sent. The last reply is
 * then put back as the query's data. The digit count is text while it is edited and is turned into
 * a bounded number wherever it is used.
 */
import type { NumberingRow } from '../../../../main/services/settings/records.ts';
import { formatDocumentNumber } from '../../../../shared/business/numbering.ts';
import { call } from '../../../core/calls.ts';
import { today } from '../../../core/dates.ts';
import { titleCase } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import {
  Field,
  type FieldBinding,
  Input,
  Loaded,
  NumberInput,
  Table,
  Toggle,
  useForm,
} from '../../../kit/index.ts';
import './business.css';

/**
 * Upper bound for both the number input and paddingOf; the lower bound that paddingOf applies is
 * 1.
 */
const MAX_DIGITS = 12;
const MAX_PREFIX_LENGTH = 12;
const COLUMNS = ['document', 'prefix', 'digits', 'year', 'next_number'] as const;

/**
 * Digits are kept as text so that a half-typed or empty input can be held. When read as a number,
 * '' and '0' become 1, '4.9' becomes 4, '-3' becomes 1 and '50' becomes 12.
 */
type Series = { prefix: string; digits: string; yearly: boolean };

/** Held within its limits, so that the preview of a mistyped number stays short. */
const paddingOf = ({ digits }: Series) => Math.min(MAX_DIGITS, Math.max(1, Math.trunc(Number(digits)) || 1));

/** How each kind of document is numbered. Nothing here moves a counter. */
export default function NumberingSettings() {
  const query = useQuery('settings.listNumbering');
  return <Loaded query={query}>{(rows) => <NumberingCard rows={rows} onStored={query.setData} />}</Loaded>;
}

/**
 * The preview's counter follows the unsaved yearly switch: on takes next_this_year, off takes
 * next_value. A row without a form value is not drawn.
 */
function NumberingCard({
  rows,
  onStored,
}: {
  rows: NumberingRow[];
  onStored: (rows: NumberingRow[]) => void;
}) {
  const { t } = useT();
  // Every loaded row gets an entry under its key, which is what lets the save look up each row
  // without a check for a missing one.
  const initial: Record<string, Series> = Object.fromEntries(
    rows.map(({ key, prefix, padding, yearly }) => [key, { prefix, digits: String(padding), yearly }]),
  );
  const form = useForm({
    initial,
    async save(edited) {
      // Stays the loaded list if no row has changed, so handing it back is then harmless.
      let stored = rows;
      for (const row of rows) {
        const series = edited[row.key]!;
        const { prefix, yearly } = series;
        // Compared and sent after bounding, so '04' against a stored 4 counts as unchanged and no
        // call is made for it.
        const padding = paddingOf(series);
        if (prefix === row.prefix && padding === row.padding && yearly === row.yearly) continue;
        // Calls run one after another and each reply replaces the previous one. Running them in
        // parallel would leave it open which reply is the latest, and the last one is what the
        // query receives.
        stored = await call('settings.saveNumbering', { key: row.key, prefix, padding, yearly });
      }
      onStored(stored);
    },
    done: t('settings.numbering.toast.saved'),
    failed: t('common.toast.could_not_save'),
  });

  return (
    <SettingsCard
      title={t('settings.numbering.title')}
      description={t('settings.numbering.description')}
      form={form}
      flush
    >
      <Table className="numbering" aria-label={t('settings.numbering.title')}>
        <thead>
          <tr>
            {COLUMNS.map((column) => (
              <th key={column} data-no-sort="">
                {t(`settings.numbering.column.${column}`)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map(
            ({ key, next_value, next_this_year }) =>
              form.values[key] && (
                <SeriesRow
                  key={key}
                  {...form.field(key)}
                  next={form.values[key].yearly ? next_this_year : next_value}
                />
              ),
          )}
        </tbody>
      </Table>
    </SettingsCard>
  );
}

/**
 * Typed prefixes are put in capitals and lose whatever is not A to Z, 0 to 9 or a hyphen: 'inv/24'
 * becomes 'INV24'. Leaving the digits input writes the bounded number back as text, so the field
 * then agrees with the preview.
 */
function SeriesRow({ name, value: series, onChange, next }: FieldBinding<Series> & { next: number }) {
  const { t, tk } = useT();
  const label = tk(`settings.numbering.doc.${name}`, undefined, titleCase(name));
  // The field's value is the whole series, so a change to one part has to carry the other two
  // along.
  const change = (part: Partial<Series>) => onChange({ ...series, ...part });
  return (
    <tr>
      <td>
        <strong>{label}</strong>
      </td>
      <td>
        <Input
          dir="ltr"
          className="numbering-prefix"
          aria-label={`${t('settings.numbering.column.prefix')} · ${label}`}
          maxLength={MAX_PREFIX_LENGTH}
          value={series.prefix}
          onChange={(event) =>
            change({ prefix: event.target.value.toUpperCase().replace(/[^A-Z0-9-]/g, '') })
          }
        />
      </td>
      <td>
        <Field className="numbering-digits">
          <NumberInput
            whole
            min={0}
            max={MAX_DIGITS}
            aria-label={`${t('settings.numbering.column.digits')} · ${label}`}
            value={series.digits}
            onChange={(digits) => change({ digits })}
            onBlur={() => change({ digits: String(paddingOf(series)) })}
          />
        </Field>
      </td>
      <td>
        <Toggle
          checked={series.yearly}
          onChange={(yearly) => change({ yearly })}
          label={
            <>
              <span>{t('settings.numbering.restart_yearly')}</span>
              <span className="visually-hidden"> · {label}</span>
            </>
          }
        />
      </td>
      <td>
        <code dir="ltr">
          {formatDocumentNumber(
            series.prefix,
            next,
            paddingOf(series),
            series.yearly,
            Number(today().slice(0, 4)),
          )}
        </code>
      </td>
    </tr>
  );
}
