import './fileColumns.css';
import type { ReactNode } from 'react';
import { useT } from '../../core/language.ts';
import { Field, FormGrid, Select } from '../../kit/index.ts';

/** Holds a `FileColumnField` for each column of an imported file. */
export function FileColumns({ open, children }: { open: boolean; children: ReactNode }) {
  const { t } = useT();
  return (
    <details className="file-columns" open={open}>
      <summary>{t('products.import.columns')}</summary>
      <FormGrid columns={4}>{children}</FormGrid>
    </details>
  );
}

type Props = {
  label: string;
  /** The rows of the file by its headings. */
  rows: readonly Readonly<Record<string, string>>[];
  /** The heading that the column is read from; null where the person has to say. */
  value: string | null;
  /** What they are asked, if not just which column it is. */
  question?: string | undefined;
  /** An empty heading says that the file doesn't have the column. */
  onChange: (heading: string) => void;
};

/** Shows a heading of an imported file beside the first cell below it. */
export function fileColumnTitle(rows: Props['rows'], heading: string): string {
  const sample = rows.find((row) => row[heading])?.[heading];
  return [heading.replaceAll('_', ' ').trim(), sample].filter(Boolean).join(' · ');
}

/** Shows from which heading of an imported file a column is read, to see and to change. */
export function FileColumnField({ label, rows, value, question, onChange }: Props) {
  const { t } = useT();
  const headings = Object.keys(rows[0] ?? {}).filter(Boolean);
  return (
    <Field label={label} error={value === null && (question ?? t('products.import.which_column'))}>
      <Select value={value ?? '?'} onChange={(event) => onChange(event.target.value)}>
        {value === null && (
          <option value="?" disabled>
            {t('common.placeholder.choose')}
          </option>
        )}
        <option value="">{t('products.import.no_column')}</option>
        {headings.map((heading) => (
          <option key={heading} value={heading}>
            {fileColumnTitle(rows, heading)}
          </option>
        ))}
      </Select>
    </Field>
  );
}
