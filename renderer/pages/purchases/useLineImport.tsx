/*
 * Takes a supplier's CSV file from the file chooser to lines that are ready for a purchase order.
 * The file is parsed here, its rows go to purchasing.importLines, and the answer opens a review in
 * which the person can correct the columns or the pack setting. Each correction sends the same
 * rows again with everything said so far. Accepting hands the lines without a problem to the
 * caller, remembers what was said about the file and closes the review.
 */
import { FileSpreadsheet } from 'lucide-react';
import { type ChangeEvent, useRef, useState } from 'react';
import type { ImportedPurchaseLine, PurchaseLineImport } from '../../../main/services/purchasing/records.ts';
import type { MessageKey } from '../../../shared/i18n/keys.ts';
import { parseCsv } from '../../../shared/parseCsv.ts';
import {
  isSheetHeadings,
  SHEET_COLUMNS,
  type SheetColumns,
  type ShownColumn,
} from '../../../shared/purchasing/sheetHeadings.ts';
import { useSettings } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dotted } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import { readCsvFile } from '../../core/textFile.ts';
import {
  FileColumnField,
  FileColumns,
  keepSaidOfFile,
  PackCostField,
  saidOfFile,
} from '../../features/catalogue/index.ts';
import { Button, List, Modal, Notice, Stack, useAttempt } from '../../kit/index.ts';

type Accept = (lines: ImportedPurchaseLine[]) => Promise<void>;
type FileRows = readonly Record<string, string>[];
/** Which column is which, and whether the quantities and costs are those of whole packs, where the person has said so. */
type SaidOfSheet = { columns?: SheetColumns; in_packs?: boolean };

/** Reads a supplier's sheet and shows its lines for checking. Draw `elements` anywhere on the page. */
export function useLineImport(onAccept: Accept) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  // The input is part of `elements`, so chooseFile does nothing until the page has drawn them.
  const chooser = useRef<HTMLInputElement>(null);
  // This also decides whether the review is open: null closes it.
  const [sheet, setSheet] = useState<PurchaseLineImport | null>(null);
  // The parsed rows are kept so that a correction can be read again without the file.
  const [rows, setRows] = useState<FileRows>([]);
  const [said, setSaid] = useState<SaidOfSheet>({});
  const failed = t('purchasing.import.failed');

  function read({ target }: ChangeEvent<HTMLInputElement>) {
    // The file has to be taken first, because emptying the input's value empties its list of files
    // too.
    const file = target.files?.[0];
    // So that the same file can be chosen again.
    target.value = '';
    if (!file) return;
    const open = async () => {
      // The same test for headings serves both the reading of the file and the parsing. Within
      // `open`, `read` means the parsed rows and not the handler around it.
      const read = parseCsv(await readCsvFile(file, isSheetHeadings), { isHeadings: isSheetHeadings });
      // What was said about such a file when it was last accepted is used from the start. The key
      // 'order lines' must be the same one that accept stores it under.
      await match(read, saidOfFile(read, 'order lines') ?? {});
    };
    void attempt(open, { failed });
  }

  // What was said is stored before the call, so the next correction builds on it even if this call
  // fails. The sheet changes only with an answer: if the first reading fails, no review opens.
  async function match(rows: FileRows, said: SaidOfSheet) {
    setRows(rows);
    setSaid(said);
    setSheet(await call('purchasing.importLines', { rows: [...rows], ...said }));
  }

  function accept(lines: ImportedPurchaseLine[]) {
    const add = async () => {
      // The caller must have taken the lines before anything else happens. If it refuses them,
      // nothing is remembered and the review stays open with its lines.
      await onAccept(lines);
      keepSaidOfFile(rows, 'order lines', said);
      setSheet(null);
    };
    return attempt(add, { done: t('purchasing.import.added', { count: lines.length }), failed });
  }

  return {
    busy,
    chooseFile: () => chooser.current?.click(),
    elements: (
      <>
        <input ref={chooser} type="file" accept=".csv,text/csv" hidden onChange={read} />
        {sheet && (
          <ImportReview
            {...{ sheet, rows, said }}
            onAccept={accept}
            onSay={(more) => attempt(() => match(rows, { ...said, ...more }), { failed })}
            onClose={() => setSheet(null)}
          />
        )}
      </>
    ),
  };
}

/**
 * The `satisfies` makes a missing title a type error when a shown column is added, and `as const`
 * keeps the keys exact enough for `t`.
 */
const TITLES = {
  barcode: 'products.form.barcode',
  code: 'products.form.sku',
  name: 'purchasing.col.item',
  quantity: 'purchasing.col.quantity',
  packSize: 'products.import.pack_size',
  cost: 'purchasing.col.unit_cost',
  discount: 'sales.invoices.col.discount',
  tax: 'products.form.tax_rate',
  total: 'purchasing.col.line_total',
} as const satisfies Record<ShownColumn, MessageKey>;

type ReviewProps = {
  sheet: PurchaseLineImport;
  rows: FileRows;
  said: SaidOfSheet;
  /**
   * Receives the lines without a problem, not the whole sheet.
   */
  onAccept: (lines: ImportedPurchaseLine[]) => void;
  /** Reads the sheet again. */
  onSay: (more: SaidOfSheet) => void;
  onClose: () => void;
};

function ImportReview({ sheet, rows, said, onAccept, onSay, onClose }: ReviewProps) {
  const { t } = useT();
  const { lines, other_names, big_changes, other_currency, ignored_columns } = sheet;
  const { currency } = useSettings();
  // Lines with a problem stay in the list to be seen, but they are neither counted as matched nor
  // handed over.
  const matched = lines.filter(({ problem }) => !problem);
  // Counted among the matched lines, as a line that will not be added needs no warning about its
  // cost.
  const withoutCost = matched.filter(({ unit_cost }) => unit_cost === 0).length;
  // Any of these turns the notice into a warning and opens the column fields. Ignored columns
  // alone give a plain notice and leave the fields closed.
  const isDoubtful = withoutCost > 0 || other_names > 0 || big_changes > 0 || other_currency !== undefined;
  // Holds the names of the columns in doubt: with just is_cost_unclear set it is ['cost']. Such a
  // column's field gets null, which leaves the question open, while a column that the sheet lacks
  // gets an empty string.
  const unclear = [sheet.is_code_unclear && 'code', sheet.is_cost_unclear && 'cost'].filter(Boolean);
  // Every column of the list uses this, so a line with a problem is marked across its whole width.
  const tone = ({ problem }: ImportedPurchaseLine) => problem !== null && 'bad';

  return (
    <Modal
      size="xl"
      title={t('purchasing.import.title')}
      description={t('purchasing.import.matched', { matched: matched.length, total: lines.length })}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>{t('common.actions.cancel')}</Button>
          <Button variant="primary" disabled={matched.length === 0} onClick={() => onAccept(matched)}>
            {t('purchasing.import.accept')}
          </Button>
        </>
      }
    >
      <Stack>
        {unclear.length > 0 && <Notice tone="warn">{t('products.import.unclear')}</Notice>}
        {(isDoubtful || ignored_columns.length > 0) && (
          <Notice tone={isDoubtful ? 'warn' : 'info'}>
            {other_names > 0 && <p>{t('products.bulk.remark.other_name', { count: other_names })}</p>}
            {big_changes > 0 && <p>{t('products.bulk.remark.big_change', { count: big_changes })}</p>}
            {other_currency && (
              <p>{t('products.import.other_currency', { amount: other_currency, currency })}</p>
            )}
            {withoutCost > 0 && <p>{t('purchasing.import.no_cost', { count: withoutCost })}</p>}
            {ignored_columns.length > 0 && (
              <p>{t('products.bulk.ignored', { columns: ignored_columns.join(', ') })}</p>
            )}
          </Notice>
        )}
        {sheet.in_packs !== undefined && (
          <PackCostField value={sheet.in_packs} onChange={(in_packs) => onSay({ in_packs })} />
        )}
        <FileColumns
          open={
            said.columns !== undefined || unclear.length > 0 || isDoubtful || matched.length < lines.length
          }
        >
          {SHEET_COLUMNS.map((column) => (
            <FileColumnField
              key={column}
              label={t(TITLES[column])}
              rows={rows}
              value={unclear.includes(column) ? null : (sheet.columns[column] ?? '')}
              question={column === 'code' ? t('products.import.which_code') : undefined}
              onChange={(heading) => onSay({ columns: { ...said.columns, [column]: heading } })}
            />
          ))}
        </FileColumns>
        <List
          label={t('purchasing.import.title')}
          rows={lines}
          rowKey={(line) => line.row}
          columns={[
            { title: t('purchasing.import.row'), field: 'row', as: 'number', tone },
            {
              title: t('purchasing.col.item'),
              main: true,
              // `||` rather than `??`, so that an empty name falls through to the code, and an
              // empty code to the dash.
              cell: (line) => line.name || line.sku || '—',
              sub: ({ listed_as }) => listed_as && `“${listed_as}”`,
              tone,
            },
            {
              title: t('purchasing.col.quantity'),
              field: 'quantity',
              as: 'number',
              sub: ({ unit }) => unit,
              tone,
            },
            { title: t('purchasing.col.unit_cost'), field: 'unit_cost', as: 'money', tone },
            {
              title: t('purchasing.col.batch'),
              cell: (line) => dotted(line.batch_no, line.expiry_date) || '—',
              tone,
            },
            {
              title: t('purchasing.import.problem'),
              // A line without a problem says that it is ready, so this column also tells which
              // lines will be added.
              cell: (line) => (line.problem ? storedText(line.problem) : t('purchasing.import.ready')),
              tone,
            },
          ]}
          empty={{ icon: FileSpreadsheet, title: t('purchasing.import.empty') }}
        />
      </Stack>
    </Modal>
  );
}
