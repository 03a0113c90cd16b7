/*
 * Requests stock from a store, for sale or for use in-house. The form holds the purpose, the
 * store, the destination and the lines, and saves them as one stock issue. Lines come from
 * StoreSearch, either picked from its list or scanned as a code, and both ways end in add(), which
 * merges the pick into the form's lines. Because scans can follow each other faster than the
 * server answers, each one must find the lines that the last one left. Quantities are kept in the
 * line's own unit and turned into stock units only to compare them with the store.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { IssuableItem, IssuePurpose } from '../../../../main/services/inventory/issues/records.ts';
import type { WarehouseRow } from '../../../../main/services/inventory/records.ts';
import { inLineUnit, keyOf, withPick } from '../../../../shared/catalogue/goodsLines.ts';
import { tidyQuantity } from '../../../../shared/quantity.ts';
import { readNumber } from '../../../../shared/typedNumbers.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { errorMessage } from '../../../core/refusals.ts';
import { looksLikeCode } from '../../../features/catalogue/index.ts';
import { CustomFields, useCustomFields } from '../../../features/customFields/index.ts';
import { ownPlacesFirst, UnitQuantity, unitLabel } from '../../../features/stock/index.ts';
import {
  Chips,
  DateField,
  Field,
  FormDrawer,
  FormGrid,
  LineItems,
  Notice,
  optionsOf,
  Select,
  SelectField,
  TextareaField,
  Typeahead,
  useDebounced,
  useForm,
  useToast,
} from '../../../kit/index.ts';
import { CollectorField, collectorInput, NO_COLLECTOR } from './choices.tsx';
import { purposeOptions, withUnit } from './labels.tsx';
import './issues.css';

/** `quantity` is as typed, in the line's unit, one of which holds `factor` stock units. */
type Line = IssuableItem & { quantity: string; unit_id: number | null; factor: number };

/**
 * Text that can't be read as a number counts as 0, and a line of 0 keeps the form from being
 * saved.
 */
const quantityOf = (line: Line) => readNumber(line.quantity) ?? 0;

type Props = {
  /** Null while they load. */
  warehouses: readonly WarehouseRow[] | null;
  /**
   * Departments are known by name alone, so the name itself is what gets sent.
   */
  departments: readonly string[];
  /** With the new issue's id when the request was sent. */
  onClose: (sentId?: number) => void;
};

/** Asks the store for stock. */
export function IssueEditor({ warehouses, departments, onClose }: Props) {
  const { t } = useT();
  const own = useCustomFields('stock_issues', null);
  // Set by onSaved and read by onClose. It stays undefined when the drawer closes without a
  // request sent, which is how the caller tells the two apart.
  const sentId = useRef<number>(undefined);
  const person = useApp((app) => app.session)!;
  const places = ownPlacesFirst(warehouses ?? [], person);
  // Filtering keeps the order of ownPlacesFirst, so the first store and the first selling place
  // serve as the form's defaults.
  const placesFor = (purpose: string) =>
    places.filter((place) => place.is_active && place.purpose === purpose);
  const stores = placesFor('store');
  // A destination is "w:" and a warehouse's id, or "d:" and a department's name.
  const warehouseOptions = (purpose: string) =>
    placesFor(purpose).map(({ id, name }) => ({ value: `w:${id}`, label: name }));
  const selling = warehouseOptions('selling');
  const processing = warehouseOptions('processing');
  // What a department gets is used up at once. A kitchen with stock of its own isn't also one of them.
  const keepsStock = (name: string) =>
    processing.some(({ label }) => label.trim().toLowerCase() === name.trim().toLowerCase());
  const inHouse = departments
    .filter((name) => !keepsStock(name))
    .map((name) => ({ value: `d:${name}`, label: name }));

  const form = useForm({
    draft: 'stock issue',
    initial: {
      purpose: 'sales' as IssuePurpose,
      from: stores[0]?.id ?? null,
      to: selling[0]?.value ?? '',
      neededBy: '',
      collector: NO_COLLECTOR,
      lines: [] as Line[],
      note: '',
    },
    customFields: own,
    // Exactly one kind of destination is filled in: "w:12" gives warehouse 12 and no department,
    // "d:Bakery" gives the department "Bakery" and no warehouse. The store can't be null here,
    // because canSave asks for one. Quantities go out as typed, together with the unit they are
    // counted in.
    save: ({ purpose, from, to, neededBy, collector, lines, note }) =>
      call('stockIssues.save', {
        purpose,
        from_warehouse_id: from!,
        to_warehouse_id: to.startsWith('w:') ? Number(to.slice(2)) : null,
        department: to.startsWith('d:') ? to.slice(2) : null,
        needed_by: neededBy || null,
        collector: collectorInput(collector),
        note: note.trim() || null,
        items: lines.map((line) => ({
          product_id: line.product_id,
          variant_id: line.variant_id,
          unit_id: line.unit_id,
          quantity: quantityOf(line),
        })),
        custom_fields: own.payload(),
      }),
    done: (issue) => ({
      title: t('inventory.issues.toast.sent', { voucher: issue.issue_no, store: issue.from_warehouse_name }),
      body: issue.needs_approval ? t('inventory.issues.toast.sent_needs_approval') : undefined,
    }),
    failed: t('inventory.issues.toast.send_failed'),
    onSaved: (issue) => {
      sentId.current = issue.id;
    },
    onClose: () => onClose(sentId.current),
  });
  const { purpose, from, to, lines } = form.values;
  // Goods for a department are used up on arrival, so ingredients among them lead to a warning
  // that names them. It doesn't prevent sending.
  const usedTwice = to.startsWith('d:') ? lines.filter((line) => line.is_ingredient) : [];

  function choosePurpose(next: IssuePurpose) {
    // Each purpose has destinations of its own, so a change of purpose moves to the first of the
    // new ones, or to none. Choosing the current purpose again leaves the destination alone.
    const destinations = next === 'sales' ? selling : [...processing, ...inHouse];
    if (next !== purpose) form.set({ purpose: next, to: destinations[0]?.value ?? '' });
  }

  function add(item: IssuableItem, scanned: boolean) {
    // A scanned code can stand for several pieces. With code_pieces of 12 a scan picks 12, while
    // the same item chosen from the list picks 1, as does a scan without that figure.
    const pick = { scanned, quantity: (scanned && item.code_pieces) || 1 };
    const unit = { unit_id: item.issue_unit_id, factor: item.issue_unit_factor };
    // A new line starts in the item's issue unit, so the picked pieces are converted before they
    // become the line's text.
    const added = { ...item, ...unit, quantity: String(inLineUnit(unit, pick.quantity)) };
    // This builds on the lines of the render that made this function. Two picks through the same
    // copy would both start from the same lines, and the second would undo the first.
    form.set({ lines: withPick(lines, added, pick) });
  }

  const options = (places: typeof selling) =>
    places.map(({ value, label }) => (
      <option key={value} value={value}>
        {label}
      </option>
    ));
  const group = (label: string, places: typeof selling) =>
    places.length > 0 && <optgroup label={label}>{options(places)}</optgroup>;

  return (
    <FormDrawer
      form={form}
      size="lg"
      title={t('inventory.issues.editor.title')}
      description={t('inventory.issues.editor.description')}
      saveLabel={t('inventory.issues.editor.send')}
      canSave={Boolean(from && to) && lines.length > 0 && lines.every((line) => quantityOf(line) > 0)}
      enterSaves={false}
    >
      <Chips
        aria-label={t('inventory.issues.editor.purpose_group')}
        options={purposeOptions()}
        value={purpose}
        onChange={choosePurpose}
      />
      {warehouses && stores.length === 0 && (
        <Notice tone="warn">{t('inventory.issues.editor.no_store')}</Notice>
      )}
      <FormGrid>
        <SelectField
          {...form.field('from')}
          required
          label={t('inventory.issues.editor.from_store')}
          options={optionsOf(stores)}
          // The lines' stock figures belong to the store that they were found in.
          onChange={(from) => form.set({ from, lines: [] })}
        />
        <Field
          name="to"
          required
          label={t(`inventory.issues.editor.${purpose === 'sales' ? 'to_selling' : 'to'}`)}
        >
          <Select value={to} onChange={(event) => form.set({ to: event.target.value })}>
            <option value="">{t('common.placeholder.choose')}</option>
            {purpose === 'sales' ? (
              options(selling)
            ) : (
              <>
                {group(t('inventory.issues.editor.departments_group'), inHouse)}
                {group(t('inventory.issues.editor.processing_group'), processing)}
              </>
            )}
          </Select>
        </Field>
        <DateField {...form.field('neededBy')} label={t('inventory.issues.needed_by')} />
      </FormGrid>
      <CollectorField
        {...form.field('collector')}
        label={t('inventory.issues.field.to_collect')}
        choose={t('inventory.issues.collector.choose_to_collect')}
      />
      <LineItems
        label={t('inventory.issues.col.items')}
        lines={lines}
        onChange={form.field('lines').onChange}
        lineKey={keyOf}
        removeLabel={({ name }) => t('inventory.issues.editor.remove', { name })}
        columns={[
          {
            header: t('inventory.issues.col.item'),
            // The typed quantity is turned into stock units for the comparison: 3 of a unit of 12
            // are 36, which is over an available 30. The product is tidied first, since 0.1 times
            // 3 is slightly more than 0.3 in floating point. The mark informs and doesn't block
            // sending.
            cell: (line) => (
              <>
                {line.name}
                {tidyQuantity(quantityOf(line) * line.factor) > line.available && (
                  <small>
                    <span className="quantity warn">{t('inventory.issues.editor.over_store')}</span>
                  </small>
                )}
              </>
            ),
          },
          {
            header: t('inventory.issues.col.in_store'),
            numeric: true,
            cell: (line) => <InStore line={line} />,
          },
          {
            header: t('inventory.issues.col.quantity'),
            width: 200,
            // Quantity, unit and factor change together. A factor left over from another unit
            // would upset both the stock check and the figure in the store column.
            cell: (line, change) => (
              <UnitQuantity
                purpose="issue"
                productId={line.product_id}
                quantity={line.quantity}
                unitId={line.unit_id}
                aria-label={t('inventory.issues.editor.quantity_of', { name: line.name })}
                onChange={(quantity, unit_id, factor) => change({ quantity, unit_id, factor })}
              />
            ),
          },
        ]}
      >
        <StoreSearch storeId={from} onPick={add} />
      </LineItems>
      {usedTwice.length > 0 && (
        <Notice tone="warn">
          {t('inventory.issues.editor.used_twice', { names: usedTwice.map(({ name }) => name).join(', ') })}
        </Notice>
      )}
      <TextareaField
        {...form.field('note')}
        data-scan-input="false"
        label={t('inventory.issues.editor.note')}
        maxLength={2000}
      />
      <CustomFields state={own} />
    </FormDrawer>
  );
}

/**
 * Shows the stock in the unit that the line is counted in, with the stock unit below it. For 30
 * available and a factor of 12 that is 2.5 above 30.
 */
function InStore({ line }: { line: Line }) {
  const unit = line.units.find(({ unit_id }) => unit_id === line.unit_id);
  // A line in the stock unit, or in a unit that the item doesn't list, shows the plain figure
  // once.
  if (!unit || line.factor === 1) return number(line.available, 6);
  return (
    <>
      {withUnit(line.available / line.factor, unitLabel(unit))}
      <small>{withUnit(line.available, line.unit)}</small>
    </>
  );
}

type StoreSearchProps = { storeId: number | null; onPick: (item: IssuableItem, scanned: boolean) => void };

function StoreSearch({ storeId, onPick }: StoreSearchProps) {
  const { t } = useT();
  const { push } = useToast();
  const [text, setText] = useState('');
  const typed = text.trim().slice(0, 200);
  // Lags behind the typed text, so the two being equal means that the search has caught up. A
  // search needs a store and at least two characters.
  const q = useDebounced(typed, 200);
  const found = useQuery(
    'stockIssues.items',
    { warehouse_id: storeId ?? 0, q, limit: 8 },
    { enabled: storeId !== null && q.length >= 2 },
  );

  // The next code is scanned before this one is answered.
  const latest = useRef(onPick);
  // Runs after every render, and as a layout effect it is done before flushSync returns. The next
  // answer therefore calls an onPick that already knows the line just added.
  useLayoutEffect(() => {
    latest.current = onPick;
  });
  async function add(code: string) {
    // Emptied before the call, so that the next scan doesn't run on from this code.
    setText('');
    const found = await call('stockIssues.items', { warehouse_id: storeId ?? 0, q: code, limit: 2 });
    // Only items with code_pieces count as found by the code. Two results are enough to tell a
    // single match from a shared code, and a shared one goes back into the field so that the list
    // can offer the choice.
    const [item, another] = found.filter(({ code_pieces }) => code_pieces);
    if (!item) push({ level: 'warning', title: t('common.product_picker.empty', { query: code }) });
    // Sizes without codes of their own share that of their product, and are chosen from the list.
    else if (another) setText(code);
    else flushSync(() => latest.current(item, true));
  }
  /** A scanner is faster than the search. */
  function onEnter(): boolean {
    // Once the list has answered for this very text, Enter isn't taken here. Nor is it without a
    // store, or for text that doesn't look like a code.
    const isAnswered = q === typed && !found.loading;
    if (storeId === null || isAnswered || !looksLikeCode(typed)) return false;
    // The caller needs its answer at once, so the lookup isn't awaited and its failure has to be
    // caught here.
    add(typed).catch((failure) =>
      push({
        level: 'error',
        title: t('common.product_picker.not_added', { code: typed }),
        body: errorMessage(failure),
      }),
    );
    return true;
  }

  function held({ available, unit, issue_unit, issue_unit_factor, available_in_issue_unit }: IssuableItem) {
    const quantity = number(available, 6);
    const inStore = unit
      ? t('inventory.issues.editor.in_store_unit', { quantity, unit })
      : t('inventory.issues.editor.in_store', { quantity });
    // The second figure is added only where the issue unit differs from the stock unit. With a
    // factor of 12 and 36 in store, the item shows both the 36 and its amount in the issue unit.
    if (issue_unit_factor === 1 || !issue_unit) return inStore;
    return `${inStore} · ${withUnit(available_in_issue_unit, issue_unit)}`;
  }

  // A missing store comes before an error of the search, and either one empties the list and takes
  // the place of its empty text. Results are handed over only when they belong to the text as it
  // now stands, so an older list is never offered for newer text.
  const noStore = storeId === null && t('inventory.issues.editor.choose_store_first');
  const problem = noStore || found.error;
  return (
    <Field label={t('inventory.issues.editor.add_items')} hint={noStore}>
      <Typeahead
        value={text}
        onChange={setText}
        minChars={2}
        placeholder={t('inventory.issues.editor.search_store')}
        results={problem ? [] : (q === typed && found.data) || undefined}
        loading={q !== typed || found.loading}
        emptyText={problem || undefined}
        itemKey={keyOf}
        onEnter={onEnter}
        renderItem={(item) => (
          <>
            {item.name}
            <small>{held(item)}</small>
          </>
        )}
        onPick={(item) => {
          // The text is cleared here as after a scan, so the next search starts afresh.
          setText('');
          onPick(item, false);
        }}
      />
    </Field>
  );
}
