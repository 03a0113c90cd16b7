/*
 * Shows which heading of an import file was taken for each product column and lets the person pick
 * another. The reading comes from outside and nothing is kept here: a choice goes up through
 * onChoose or onTaxed, and a new reading comes back as a prop. Columns usual for the kind of
 * import are listed even when the file lacks them, others only if they were read or are unclear.
 * The panel opens by itself when the reading is doubtful.
 */
import { Fragment } from 'react';
import type { ColumnReading } from '../../../../main/services/catalogue/imports/records.ts';
import { IF_TAXED, PRODUCT_LABELS } from '../../../../shared/catalogue/importColumns.ts';
import type { MessageKey } from '../../../../shared/i18n/keys.ts';
import { useSettings } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { FileColumnField, FileColumns, fileColumnTitle } from '../../../features/catalogue/index.ts';
import { Field, Select } from '../../../kit/index.ts';
import type { FileRows } from './useFileImport.ts';

/**
 * These lists only decide what is offered without being found in the file. The order on screen is
 * that of TITLES, and a column missing there isn't shown even if it is named here.
 */
const OF_BOTH = ['name', 'sku', 'barcode', 'cost_price', 'selling_price', 'pack_size'];
const OF_PRICES = [...OF_BOTH, 'change'];
const OF_PRODUCTS = [...OF_BOTH, 'category', 'unit', 'tax_rate', 'opening_stock', 'reorder_level'];

/** Each column that a file may leave unclear has one, or nobody could choose it. */
const TITLES: Readonly<Record<string, MessageKey>> = {
  ...Object.fromEntries(Object.entries(PRODUCT_LABELS).map(([column, [title]]) => [column, title])),
  pack_size: 'products.import.pack_size',
  markup: 'products.price_rule.markup',
  markup_amount: 'products.price_rule.markup',
  margin: 'products.price_rule.margin',
  margin_amount: 'products.price_rule.margin',
  change: 'products.actions.change',
};

/** What is asked of a column that may be the supplier's. */
const QUESTIONS = {
  sku: 'products.import.which_code',
  selling_price: 'products.import.which_price',
  opening_stock: 'products.import.which_stock',
} as const;

type Props = {
  rows: FileRows;
  reading: ColumnReading;
  kind: 'products' | 'prices';
  /** A column was chosen, and more may be, or no row can be imported as the columns are. */
  isOpen: boolean;
  /** An empty heading says that the file doesn't have the column. */
  onChoose: (column: string, heading: string) => void;
  /**
   * Gets the answer for the whole price column, not for a single row.
   */
  onTaxed: (isTaxed: boolean) => void;
};

/** Shows from which heading of a file each column is read, to see and to change. */
export function ColumnFields({ rows, reading, kind, isOpen, onChoose, onTaxed }: Props) {
  const { t } = useT();
  const { columns, unclear, other_prices, with_tax } = reading;
  const usual = kind === 'products' ? OF_PRODUCTS : OF_PRICES;
  // A markup column, for example, isn't usual for either kind, so it appears only if the file was
  // read as having one or it is in doubt.
  const shown = Object.entries(TITLES).filter(
    ([column]) => usual.includes(column) || column in columns || unclear.includes(column),
  );
  // A heading of the file that answers the tax question in place of a plain yes or no. While there
  // is one, it is the selected option and the hint about tax on top is left out.
  const ifTaxed = columns[IF_TAXED.selling_price];

  const { tax_inclusive_pricing } = useSettings();
  // Prices read the other way round than the shop's setting would be wrong by the tax on every
  // row, so the panel opens even though no column is unclear.
  const isTaxedOtherwise = 'selling_price' in columns && with_tax !== tax_inclusive_pricing;
  const isDoubtful = unclear.length > 0 || other_prices.length > 0 || isTaxedOtherwise;
  // True for a missing key and also for an empty heading, which says that the file has no such
  // column. A price file may do without one, as it can hold a change instead.
  const lacksPrice = kind === 'products' && !columns.selling_price;

  // The value null stands for a column still to be decided, and an empty text for one that the
  // file doesn't have. The two must stay apart, or an open question would look like an answer.
  return (
    <FileColumns open={isOpen || isDoubtful || lacksPrice}>
      {shown.map(([column, title]) => (
        <Fragment key={column}>
          <FileColumnField
            label={t(title)}
            rows={rows}
            value={unclear.includes(column) ? null : (columns[column] ?? '')}
            question={column in QUESTIONS ? t(QUESTIONS[column as keyof typeof QUESTIONS]) : undefined}
            onChange={(heading) => onChoose(column, heading)}
          />
          {column === 'selling_price' && columns.selling_price && (
            <Field
              label={t('products.form.tax_inclusive')}
              hint={!with_tax && !ifTaxed && t('products.import.tax_on_top')}
            >
              <Select
                value={ifTaxed ?? String(with_tax)}
                onChange={(event) => onTaxed(event.target.value === 'true')}
              >
                {ifTaxed && <option value={ifTaxed}>{fileColumnTitle(rows, ifTaxed)}</option>}
                <option value="true">{t('common.yes')}</option>
                <option value="false">{t('common.no')}</option>
              </Select>
            </Field>
          )}
        </Fragment>
      ))}
    </FileColumns>
  );
}
