/*
 * Takes a CSV file through reading, checking, questions and writing, for products or for price
 * changes. ImportDialog holds the options, and FileImport holds the file and what was said about
 * it. Each choice goes into the calls to the main process, whose answer decides which questions
 * are shown next. Writing stays disabled until the last check has finished without errors, nothing
 * is unclear or unanswered and at least one row would change. Answers about a file are remembered
 * only after it was applied, and are looked up again by its headings.
 */
import { FileSpreadsheet } from 'lucide-react';
import { type ChangeEvent, useRef, useState } from 'react';
import type { ColumnReading, ImportRemark } from '../../../../main/services/catalogue/imports/records.ts';
import { columnOf, isHeadings } from '../../../../shared/catalogue/importColumns.ts';
import { useApp, useSettings } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { readCsvFile } from '../../../core/textFile.ts';
import {
  type FileUse,
  haveSameHeadings,
  keepSaidOfFile,
  PackCostField,
  saidOfFile,
} from '../../../features/catalogue/index.ts';
import {
  Button,
  Field,
  Modal,
  Notice,
  Row,
  Segmented,
  Stack,
  useAttempt,
  useToast,
} from '../../../kit/index.ts';
import { ChargedExamples } from './ChargedExamples.tsx';
import { ColumnFields } from './ColumnFields.tsx';
import { type ImportOptions, PriceImportOptions, ProductImportOptions } from './ImportOptions.tsx';
import { PriceImportRows, Problems, ProductImportRows } from './ImportRows.tsx';
import { type GoodsFile, readGoodsFile } from './readGoodsFile.ts';
import { type AskedNames, ChangedHereField, RenamedField, SetBackField } from './SinceLastImport.tsx';
import { type FileRows, useFileImport } from './useFileImport.ts';
import { WhoseListField } from './WhoseListField.tsx';

/**
 * One shared array, so that the rows passed on while there is no file are the same object on every
 * render and not a new one each time.
 */
const NO_ROWS: FileRows = [];
/**
 * With 25 sections the notice names the first 20 and leaves the others out.
 */
const SECTIONS_SHOWN = 20;
/**
 * The order here is the order in the notice. The satisfies check refuses a name that isn't an
 * ImportRemark, but it doesn't demand that each one is listed: a remark left out is counted in the
 * answer and not shown.
 */
const REMARKS = [
  'other_name',
  'below_cost',
  'big_change',
  'prices_stay',
  'no_price',
  'no_cost',
  'no_category',
  'first_category',
  'no_tax',
  'price_by_rule',
  'name_exists',
  'same_name',
  'found_by_name',
  'not_in_stock',
  'negative_stock',
  'stock_stays',
  'becomes_inactive',
  'stays_inactive',
  'variant_stays',
  'total_row',
] as const satisfies readonly ImportRemark[];

/** Goods that may get what is meant for others or another price, have their columns mixed up, come into stock a second time or can't be sold. */
const DOUBTS = [
  'other_name',
  'below_cost',
  'big_change',
  'prices_stay',
  'no_cost',
  'price_by_rule',
  'name_exists',
  'same_name',
  'becomes_inactive',
] as const satisfies readonly ImportRemark[];

/** Brings products or price changes in from a CSV file. What was chosen stays for the next file. */
export function ImportDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const mayImport = useApp((app) => app.can('product.import'));
  // Someone who may not import products starts with prices. The switch between the two needs both
  // permissions, so this first value is the one they keep.
  const [options, setOptions] = useState<ImportOptions>({
    kind: mayImport ? 'products' : 'prices',
    mode: 'upsert',
    warehouseId: null,
    roundTo: 0,
  });
  // Merges into the latest state, so two changes in a row don't undo each other.
  const change = (patch: Partial<ImportOptions>) => setOptions((now) => ({ ...now, ...patch }));
  // Closing unmounts FileImport, and with it go the file and all answers about it. The options
  // live one level higher and are still there when the dialog opens again.
  return open ? <FileImport options={options} change={change} onClose={onClose} /> : null;
}

/** What the person has said about the file: whose it is, which column is which, and which prices are with the tax or of whole packs. */
type Said = {
  /**
   * A field left undefined was not answered. False is an answer of its own.
   */
  of_supplier?: boolean;
  columns?: Record<string, string>;
  with_tax?: boolean;
  cost_of_pack?: boolean;
  price_of_pack?: boolean;
  quantity_of_pack?: boolean;
};
/** The price that a supplier's list has is what the shop pays, and in its own list what it charges. So another answer starts anew. */
const withOwner = (said: Said = {}, of_supplier: boolean): Said =>
  said.of_supplier === !of_supplier ? { of_supplier } : { ...said, of_supplier };
/** When the shelves held what the file says. */
type StockInFile = 'opening' | 'now';
type Props = { options: ImportOptions; change: (patch: Partial<ImportOptions>) => void; onClose: () => void };

function FileImport({ options, change, onClose }: Props) {
  const { t } = useT();
  const { push } = useToast();
  const can = useApp((app) => app.can);
  const keepsStock = useApp((app) => app.moduleOn('inventory'));
  const { currency } = useSettings();
  const chooser = useRef<HTMLInputElement>(null);
  const opening = useAttempt();
  // Null until the first file was read. Choosing another replaces it only after that one could be
  // read.
  const [file, setFile] = useState<({ name: string } & GoodsFile) | null>(null);
  // Kept separately for an import that only creates goods, where the same headings may need other
  // answers than in an update.
  const [saidFor, setSaidFor] = useState<Partial<Record<FileUse, Said>>>({});
  /** Said of each file anew: the shop's own list and a supplier's may have the same headings. */
  const [isOwnerSaid, setOwnerSaid] = useState(false);
  /** Said of this file alone: a later one may be older than what was sold since. */
  const [stock_in_file, setStockInFile] = useState<StockInFile | null>(null);
  const [keep_changes, setKeepChanges] = useState(true);
  // Null is an open question here, unlike false, which is a decision not to set anything back.
  const [set_back, setSetBack] = useState<boolean | null>(null);
  // Keeps the goods together with the answer. Once the answer is sent, the next check may no
  // longer list them, and the field would vanish before the person could change their mind.
  const [asked, setAsked] = useState<AskedNames | null>(null);
  // Null before an answer, an empty object for "not the same goods", otherwise new name to id.
  // With are_same and one product { now: 'Green tea', id: 7 } it is { 'Green tea': 7 }.
  const renamed =
    asked && Object.fromEntries(asked.are_same ? asked.goods.map(({ now, id }) => [now, id]) : []);
  const { kind, mode, warehouseId, roundTo } = options;
  // Price lists and the other import modes share 'goods'. Only products in create mode have
  // answers of their own.
  const use: FileUse = kind === 'products' && mode === 'create' ? 'new goods' : 'goods';
  // New goods borrow the answers for goods until something is said for them.
  const said = saidFor[use] ?? saidFor.goods ?? {};
  // Replaces everything said for the current use, so callers spread said first. That also copies
  // borrowed answers over to 'new goods' at the first change.
  const setSaid = (said: Said) => setSaidFor({ ...saidFor, [use]: said });
  // A remembered owner isn't sent as a fact: until it is said in this dialog, of_supplier goes as
  // null, which leaves the question open.
  const saidNow = { ...said, of_supplier: isOwnerSaid ? (said.of_supplier ?? null) : null, set_back };
  const rows = file?.rows ?? NO_ROWS;
  const notes = file?.notes;
  const failed = t('products.import.failed');

  // Both hooks run on every render, as React requires, and the one not in use gets no rows. The
  // text in the second argument spells out the choices that the call below sends, so a new choice
  // has to be added in both places. Notes aren't in it because they change only together with the
  // rows. In the call, saidNow comes after part and wins where both have a field.
  const products = useFileImport(
    kind === 'products' ? rows : NO_ROWS,
    `${mode} ${warehouseId} ${stock_in_file} ${keep_changes} ${JSON.stringify([saidNow, renamed])}`,
    failed,
    (part) =>
      call('products.importBulk', {
        ...{ ...part, ...saidNow, notes, keep_changes, renamed, mode, stock_in_file },
        warehouse_id: warehouseId,
      }),
  );
  // Works like the products import, with its own choices in the text. A roundTo of 0 is sent as
  // null, meaning that no step was given.
  const prices = useFileImport(
    kind === 'prices' ? rows : NO_ROWS,
    `${roundTo} ${keep_changes} ${JSON.stringify(saidNow)}`,
    failed,
    (part) =>
      call('products.importPrices', {
        ...part,
        ...saidNow,
        notes,
        keep_changes,
        round_to: roundTo || null,
      }),
  );
  const current = kind === 'products' ? products : prices;
  const { answer, checking, checked, writing } = current;
  // Once true, the questions disappear, the apply button goes and the cancel button reads as done.
  const applied = answer?.applied === true;
  // Kept while a choice is checked, so that the next one can be made.
  const lastReading = useRef<ColumnReading>(undefined);
  // Written during render on purpose: the column fields below need it in the same pass, and a ref
  // causes no further render.
  if (answer) lastReading.current = answer.reading;
  // What else is asked depends on whose list it is.
  const isOwnerAsked = answer?.of_supplier === null;
  // Nothing is left to choose after applying, and while the owner is open the columns wait,
  // because that answer can discard what was chosen for them.
  const reading = rows.length > 0 && !applied && !isOwnerAsked ? lastReading.current : undefined;
  const isUnclear = Boolean(reading?.unclear.length);
  // Taken from a finished check only, as an unfinished one may not have met all the rows. Goods
  // already asked about come before those of the answer.
  const newNames = products.answer && products.checked ? (asked?.goods ?? products.answer.renamed) : [];
  // In the answer, null is a question waiting for the person and undefined one that doesn't arise.
  // So [false, undefined, null, undefined] blocks writing, while [false, undefined, true,
  // undefined] doesn't.
  const isUnsaid =
    [answer?.of_supplier, answer?.set_back, answer?.cost_of_pack, answer?.quantity_of_pack].includes(null) ||
    (newNames.length > 0 && !asked);
  // Only colours the notice as a warning. It doesn't disable the apply button, as errors and open
  // questions do.
  const isDoubtful =
    prices.answer?.warnings ||
    DOUBTS.some((doubt) => products.answer?.remarks[doubt]) ||
    answer?.reading.other_prices.length ||
    answer?.reading.other_currency;
  // What would be written: 3 created and 12 updated make 15. It is 0 without an answer, and 0
  // disables the apply button, so a file that changes nothing can't be applied.
  const count =
    (kind === 'products'
      ? products.answer && products.answer.created + products.answer.updated
      : prices.answer?.changed) ?? 0;

  async function choose(event: ChangeEvent<HTMLInputElement>) {
    // Has to be taken before the input is emptied, because emptying it clears its list of files.
    const chosen = event.target.files?.[0];
    // The same file can be chosen again once it was mended.
    event.target.value = '';
    // The chooser can be closed without a file. The current one then stays as it is.
    if (!chosen) return;
    // No state is set until the file was read, so a failure leaves the former file and its answers
    // untouched.
    const read = async () => {
      const read = readGoodsFile(await readCsvFile(chosen, isHeadings));
      setFile({ name: chosen.name, ...read });
      // Here rows are still those of the former file. If the headings match, what was said in this
      // dialog carries over; otherwise the answers remembered for the new headings are loaded for
      // both uses.
      if (!haveSameHeadings(rows, read.rows)) {
        setSaidFor({
          goods: saidOfFile(read.rows, 'goods'),
          'new goods': saidOfFile(read.rows, 'new goods'),
        });
        setOwnerSaid(false);
      }
      // These belong to the contents of one file, so they start anew even when the headings are
      // the same.
      setStockInFile(null);
      setKeepChanges(true);
      setSetBack(null);
      setAsked(null);
      // A ref isn't reset by the new file. Left alone, it would show the former file's columns
      // over the new rows until the first answer came.
      lastReading.current = undefined;
    };
    await opening.attempt(read, { failed });
  }

  async function write() {
    const written = await current.write();
    // Without an applied result there is no success message and nothing is remembered.
    if (!written?.applied) return;
    // Remembered only now, so that choices tried out and given up don't come back with the next
    // file that has these headings.
    keepSaidOfFile(rows, use, said);
    push({
      title: t('products.import.finished'),
      body:
        'created' in written
          ? t('products.bulk.products_done', { created: written.created, updated: written.updated })
          : t('products.bulk.prices_done', { count: written.changed }),
      level: 'success',
    });
  }

  // The tone goes by the first that holds: applied, errors, doubts, plain information. The key
  // 'created' tells a products answer from a prices one. A question is shown only if its field in
  // the answer isn't undefined. The column fields open when something was said about them or when
  // every filled row failed, as with 40 errors in 40 rows, which points to misread columns.
  // Choosing a column also drops with_tax, since that answer may have been about another price
  // column.
  const checkedFile = (
    <>
      {isUnclear && <Notice tone="warn">{t('products.import.unclear')}</Notice>}
      {answer && !isUnclear && (
        <Notice tone={applied ? 'ok' : answer.errors > 0 ? 'bad' : isDoubtful ? 'warn' : 'info'}>
          {'created' in answer
            ? t(applied ? 'products.bulk.products_applied' : 'products.bulk.products_summary', {
                created: answer.created,
                updated: answer.updated,
                unchanged: answer.unchanged,
                errors: answer.errors,
              })
            : t(applied ? 'products.bulk.prices_applied' : 'products.bulk.prices_summary', {
                changed: answer.changed,
                unchanged: answer.unchanged,
                missing: answer.not_found,
                errors: answer.errors,
                warnings: answer.warnings,
              })}
          {!applied && answer.errors > 0 && (
            <>
              <p>{t('products.bulk.fix_errors')}</p>
              <Problems rows={answer.rows} />
            </>
          )}
          {'ignored_columns' in answer && answer.ignored_columns.length > 0 && (
            <p>
              {t('products.bulk.ignored', { columns: answer.ignored_columns.join(', ') })}{' '}
              {!keepsStock &&
                !answer.of_supplier &&
                answer.ignored_columns.some((heading) => columnOf(heading) === 'opening_stock') &&
                t('products.import.no_inventory')}
            </p>
          )}
          {!applied && answer.reading.other_prices.length > 0 && (
            <p>
              {t('products.import.other_prices', {
                columns: answer.reading.other_prices
                  .map((heading) => heading.replaceAll('_', ' '))
                  .join(', '),
              })}
            </p>
          )}
          {!applied && answer.reading.other_currency && (
            <p>{t('products.import.other_currency', { amount: answer.reading.other_currency, currency })}</p>
          )}
          {file && file.sections.length > 0 && (
            <p>{t('products.bulk.sections', { names: file.sections.slice(0, SECTIONS_SHOWN).join(', ') })}</p>
          )}
          {'remarks' in answer &&
            REMARKS.filter((remark) => answer.remarks[remark] > 0).map((remark) => (
              <p key={remark}>{t(`products.bulk.remark.${remark}`, { count: answer.remarks[remark] })}</p>
            ))}
        </Notice>
      )}
      {answer?.cost_of_pack !== undefined && !applied && (
        <PackCostField
          value={answer.cost_of_pack}
          onChange={(cost_of_pack) => setSaid({ ...said, cost_of_pack })}
        />
      )}
      {answer?.price_of_pack !== undefined && !applied && (
        <PackCostField
          of="prices"
          value={answer.price_of_pack}
          onChange={(price_of_pack) => setSaid({ ...said, price_of_pack })}
        />
      )}
      {answer?.quantity_of_pack !== undefined && !applied && (
        <PackCostField
          of="quantities"
          value={answer.quantity_of_pack}
          onChange={(quantity_of_pack) => setSaid({ ...said, quantity_of_pack })}
        />
      )}
      {newNames.length > 0 && !applied && <RenamedField goods={newNames} asked={asked} onChange={setAsked} />}
      {answer?.set_back !== undefined && !applied && (
        <SetBackField rows={answer.rows} value={answer.set_back} onChange={setSetBack} />
      )}
      {Boolean(answer?.changed_here) && answer!.set_back !== null && !applied && (
        <ChangedHereField
          count={answer!.changed_here}
          rows={answer!.rows}
          keeps={keep_changes}
          onChange={setKeepChanges}
        />
      )}
      {Boolean(products.answer?.other_stock) && !applied && (
        <Field
          group
          label={t('products.import.other_stock', { count: products.answer!.other_stock })}
          hint={t(
            products.answer!.stock_of_export
              ? 'products.import.stock_exported_hint'
              : 'products.import.stock_hint',
          )}
        >
          <Segmented
            options={[
              { value: '', label: t('products.import.stock_here') },
              {
                value: 'opening',
                label: t(
                  products.answer!.stock_of_export
                    ? 'products.import.stock_exported'
                    : 'products.import.stock_at_start',
                ),
              },
              { value: 'now', label: t('products.import.stock_now') },
            ]}
            value={stock_in_file ?? ''}
            onChange={(choice) => setStockInFile(choice || null)}
          />
        </Field>
      )}
      {answer && 'created' in answer && !applied && !isUnclear && <ChargedExamples rows={answer.rows} />}
      {reading && (
        <ColumnFields
          rows={rows}
          reading={reading}
          kind={kind}
          isOpen={
            said.columns !== undefined || said.with_tax !== undefined || answer?.errors === file?.filled
          }
          onChoose={(column, heading) =>
            setSaid({ ...said, with_tax: undefined, columns: { ...said.columns, [column]: heading } })
          }
          onTaxed={(with_tax) => setSaid({ ...said, with_tax })}
        />
      )}
      {answer &&
        !isUnclear &&
        ('created' in answer ? (
          <ProductImportRows rows={answer.rows} />
        ) : (
          <PriceImportRows rows={answer.rows} />
        ))}
    </>
  );

  // While writing, the dialog can't be dismissed and its cancel button is off, so the result isn't
  // lost from view. The checked flag matters beside the answer: an answer may be there while
  // checking still goes on. The owner question stands outside checkedFile, because everything in
  // there waits for it.
  return (
    <Modal
      size="xl"
      onClose={onClose}
      dismissible={!writing}
      title={t('products.bulk.title')}
      footer={
        <>
          <Button disabled={writing} onClick={onClose}>
            {t(applied ? 'common.actions.done' : 'common.actions.cancel')}
          </Button>
          {!applied && (
            <Button
              variant="primary"
              loading={writing}
              disabled={!answer || !checked || answer.errors > 0 || isUnclear || isUnsaid || count === 0}
              onClick={write}
            >
              {t(kind === 'products' ? 'products.bulk.apply_products' : 'products.bulk.apply_prices', {
                count,
              })}
            </Button>
          )}
        </>
      }
    >
      <Stack>
        {can('product.import') && can('product.edit') && (
          <Segmented
            aria-label={t('products.bulk.kind')}
            options={[
              { value: 'products', label: t('products.bulk.tab_products') },
              { value: 'prices', label: t('products.bulk.tab_prices') },
            ]}
            value={kind}
            onChange={(kind) => change({ kind })}
          />
        )}
        {!file && (
          <p className="import-words">
            {t(kind === 'products' ? 'products.bulk.products_intro' : 'products.bulk.prices_intro')}{' '}
            {t('products.bulk.price_rule_hint')}
          </p>
        )}
        {kind === 'products' ? (
          <ProductImportOptions options={options} change={change} />
        ) : (
          <PriceImportOptions options={options} change={change} />
        )}
        <Row>
          <input ref={chooser} type="file" accept=".csv,text/csv" hidden onChange={choose} />
          <Button
            variant={file ? 'ghost' : 'primary'}
            icon={FileSpreadsheet}
            onClick={() => chooser.current?.click()}
          >
            {t(file ? 'products.bulk.choose_another' : 'products.import.choose_file')}
          </Button>
          {file && (
            <span role="status">
              <strong>{file.name}</strong> · {t('products.bulk.rows', { count: file.filled })}
              {checking && ` · ${t('products.bulk.checking', { done: answer?.total ?? 0 })}`}
            </span>
          )}
        </Row>
        {answer?.of_supplier !== undefined && !applied && (
          <WhoseListField
            value={answer.of_supplier}
            onChange={(of_supplier) => {
              // The answer goes to both uses. If goods were said to be a supplier's and the answer
              // is now false, only { of_supplier: false } remains, without the columns and pack
              // choices. With no earlier owner, the rest is kept. An absent 'new goods' stays
              // absent, so it goes on borrowing from goods.
              setSaidFor({
                goods: withOwner(saidFor.goods, of_supplier),
                'new goods': saidFor['new goods'] && withOwner(saidFor['new goods'], of_supplier),
              });
              // Without this, saidNow would go on sending null and the question would stay open
              // despite the answer.
              setOwnerSaid(true);
            }}
          />
        )}
        {!isOwnerAsked && checkedFile}
      </Stack>
    </Modal>
  );
}
