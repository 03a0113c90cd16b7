/*
 * Lists what an import would do, with one table line for each row that is not unchanged. The
 * product and price lists filter their rows and bring their own columns; `ImportRows` sorts them,
 * puts the row number and product in front and passes everything to the virtual table. Prices are
 * shown by `PriceChange` from the `before` and `after` of a row. `Problems` works apart from the
 * table and gathers failing rows by the words of their problem.
 */
import { Fragment } from 'react';
import type {
  ChangedPrices,
  PriceImportRow,
  ProductImportRow,
  RowProblem,
} from '../../../../main/services/catalogue/imports/records.ts';
import { money, number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Badge, type Column, VirtualTable } from '../../../kit/index.ts';
import { FIELDS } from './fields.ts';

/**
 * What product and price rows have in common, so that one table can show both. `status` comes with
 * price rows only and has to stay optional for product rows to fit.
 */
type ListedRow = {
  row: number;
  name: string;
  listed_as?: string;
  sku: string | null;
  problem?: RowProblem;
  status?: PriceImportRow['status'];
};

/** What a file will do to the products, row by row. */
export function ProductImportRows({ rows }: { rows: readonly ProductImportRow[] }) {
  const { t, tk } = useT();
  return (
    <ImportRows
      rows={rows.filter((row) => row.action !== 'unchanged')}
      columns={[
        {
          key: 'what',
          title: t('products.bulk.column.what'),
          width: '62%',
          // The order of the cases matters: a problem hides whatever else the row says, and
          // whatever is neither a problem nor a `create` is shown as an update. Unchanged rows
          // have been filtered out before.
          cell: (row) =>
            row.problem ? (
              <Problem problem={row.problem} />
            ) : row.action === 'create' ? (
              <>
                <Badge tone="ok">{t('products.bulk.action_create')}</Badge> {t('products.table.price')}{' '}
                <strong>{money(row.after?.selling_price ?? 0)}</strong>, {t('products.form.tax_rate')}{' '}
                <strong>{number(row.charged?.tax_rate ?? 0)}%</strong>, {t('products.table.cost')}{' '}
                <strong>{money(row.after?.cost_price ?? 0)}</strong>
                {row.location && `, ${t('products.form.stock')}`}
                <OpeningStock row={row} />
                <FurtherPrices row={row} />
              </>
            ) : (
              <>
                <Badge tone="info">{t('products.bulk.action_update')}</Badge>{' '}
                {row.changes?.map((column, place) => (
                  <Fragment key={column}>
                    {place > 0 && ', '}
                    {tk(`products.form.${FIELDS[column] ?? column}`, undefined, column)}
                    {column === 'name' && <s className="muted"> {row.former_name}</s>}
                    {column === 'tax_rate' && <strong> {number(row.charged?.tax_rate ?? 0)}%</strong>}
                    {column === 'opening_stock' && <OpeningStock row={row} />}
                    <PriceChange row={row} column={column} />
                  </Fragment>
                ))}
              </>
            ),
        },
      ]}
    />
  );
}

/**
 * Shows nothing without a location, even if there is a quantity. With a location but no quantity
 * it shows 0.
 */
function OpeningStock({ row: { stock = 0, location } }: { row: ProductImportRow }) {
  const { t } = useT();
  return (
    location && (
      <>
        {' '}
        <strong>{number(stock)}</strong>, {t('products.bulk.stock_at', { place: location })}
      </>
    )
  );
}

/** Which prices a file will change, row by row. */
export function PriceImportRows({ rows }: { rows: readonly PriceImportRow[] }) {
  const { t } = useT();
  // Builds a column for one price. The key serves twice, as the column's key and as the price that
  // `PriceChange` looks up, so the cell stays blank where the file leaves that price alone.
  const price = (key: 'selling_price' | 'cost_price', title: string): Column<PriceImportRow> => ({
    key,
    title,
    numeric: true,
    width: '19%',
    cell: (row) => <PriceChange row={row} column={key} />,
  });
  return (
    <ImportRows
      rows={rows.filter((row) => row.status !== 'unchanged')}
      columns={[
        price('selling_price', t('products.bulk.column.selling')),
        price('cost_price', t('products.bulk.column.cost')),
        {
          key: 'notes',
          title: t('products.bulk.column.notes'),
          width: '26%',
          // A problem comes before "not found", and both take the place of warnings and further
          // prices, which are shown only for rows that matched a product.
          cell: (row) =>
            row.problem ? (
              <Problem problem={row.problem} />
            ) : row.status === 'not_found' ? (
              t('products.bulk.not_found')
            ) : (
              <>
                {row.warnings.map((warning) => (
                  <Badge key={warning} tone="warn">
                    {t(`products.bulk.warning.${warning}`)}
                  </Badge>
                ))}
                <FurtherPrices row={row} />
              </>
            ),
        },
      ]}
    />
  );
}

/** Those that have no place of their own, on a second line. */
function FurtherPrices({ row }: { row: PriceChangeProps['row'] }) {
  const { t } = useT();
  // Tests whether the key is there, not its value, so a price that becomes 0 or is cleared to null
  // still counts as changed.
  const changed = (['wholesale_price', 'minimum_price'] as const).filter(
    (column) => row.after && column in row.after,
  );
  // Compares with 0 because React would print a bare `length` of 0 as text.
  return (
    changed.length > 0 && (
      <small>
        {changed.map((column, place) => (
          <Fragment key={column}>
            {place > 0 && ', '}
            {t(`products.form.${column}`)}
            <PriceChange row={row} column={column} />
          </Fragment>
        ))}
      </small>
    )
  );
}

type PriceChangeProps = { row: { before?: ChangedPrices; after?: ChangedPrices }; column: string };

/** A price as it was and as it becomes; nothing for any other column, or a price that stays. */
function PriceChange({ row: { before, after }, column }: PriceChangeProps) {
  const price = column as keyof ChangedPrices;
  // This check makes the cast above sound: a column such as `name` is not in `after` and ends
  // here, so callers may pass any column.
  if (!after || !(price in after)) return null;
  // `== null` below catches null and undefined but not 0, so a missing price is a dash while 0 is
  // shown as money. Without `before`, as for a new product, no former price is struck out.
  const [was, becomes] = [before?.[price], after[price]];
  return (
    <>
      {' '}
      {before && <s className="muted">{was == null ? '—' : money(was)}</s>}{' '}
      <strong>{becomes == null ? '—' : money(becomes)}</strong>
    </>
  );
}

type Props<Row> = { rows: readonly Row[]; columns: readonly Column<Row>[] };

function ImportRows<Row extends ListedRow>({ rows, columns }: Props<Row>) {
  const { t } = useT();
  if (rows.length === 0) return null;
  // What stands in the way comes first, and what a wholesaler has beside the goods of the shop last.
  const placeOf = ({ problem, status }: Row) => (problem ? 0 : status === 'not_found' ? 2 : 1);
  // `toSorted` leaves the caller's array alone, and the sort is stable, so rows keep their order
  // within a group. Rows 2 (not found), 3 (fine) and 4 (problem) come out as 4, 3, 2.
  const ordered = rows.toSorted((a, b) => placeOf(a) - placeOf(b));
  return (
    <VirtualTable
      aria-label={t('products.bulk.rows_label')}
      height={`min(380px, calc(${rows.length} * var(--row) + 40px))`}
      rows={ordered}
      rowKey={(row) => row.row}
      columns={[
        { key: 'row', title: t('products.bulk.column.row'), width: '72px', cell: ({ row }) => row },
        {
          key: 'product',
          title: t('products.bulk.column.product'),
          cell: (row) => (
            <>
              {row.name || '—'} <span className="muted">{row.sku}</span>
              {row.listed_as && <span className="muted"> “{row.listed_as}”</span>}
            </>
          ),
        },
        ...columns,
      ]}
    />
  );
}

/**
 * Returns a function instead of the words, so that `Problems` can word many rows in a loop while
 * the hook itself is called once per render.
 */
function useProblemWords() {
  const { tk } = useT();
  return ({ key, params, message }: RowProblem) => (key ? tk(key, params, message) : message);
}

function Problem({ problem }: { problem: RowProblem }) {
  const words = useProblemWords()(problem);
  return (
    <span className="import-problem" title={words}>
      {words}
    </span>
  );
}

const PROBLEMS_SHOWN = 5;
const ROWS_SHOWN = 10;

/** The first problems in full, which the list of rows has no room for. */
export function Problems({ rows }: { rows: readonly ListedRow[] }) {
  const { t } = useT();
  const wordsOf = useProblemWords();
  // Groups by the finished words, so rows that fail for the same reason share one paragraph. Rows
  // without a problem gather under undefined, which is why that key is deleted next.
  const problems = Map.groupBy(rows, ({ problem }) => problem && wordsOf(problem));
  problems.delete(undefined);
  // A Map keeps the order of insertion, so these are the five problems that turn up first in the
  // rows, not the five most frequent.
  return [...problems].slice(0, PROBLEMS_SHOWN).map(([words, failing]) => {
    // With 12 failing rows, ten numbers are listed and then "…"; with exactly ten there is no "…".
    const numbers = failing.slice(0, ROWS_SHOWN).map(({ row }) => String(row));
    if (failing.length > ROWS_SHOWN) numbers.push('…');
    return (
      <p key={words}>
        {t('products.bulk.column.row')} {numbers.join(', ')}: {words}
      </p>
    );
  });
}
