/*
 * Lets somebody go through suggested purchases, change them and save the ticked ones as draft
 * orders. The suggestions stay untouched; the form holds only the differences, keyed by goods, and
 * reorderRow lays them over a suggestion to make the row on screen. From these rows come the count
 * on the button, the page shown and the lines that save sends. Another supplier's last price is
 * fetched separately and laid over the suggestion once it arrives. Paging limits only what is
 * drawn: ticks and saving cover all rows.
 */
import { PackageCheck } from 'lucide-react';
import { useMemo, useState } from 'react';
import type { ReorderSuggestion } from '../../../main/services/purchasing/records.ts';
import { keyOf } from '../../../shared/catalogue/goodsLines.ts';
import { roundMoney } from '../../../shared/money.ts';
import { QUANTITY_EPSILON } from '../../../shared/quantity.ts';
import { isUnreadNumber, readNumber } from '../../../shared/typedNumbers.ts';
import { call } from '../../core/calls.ts';
import { money, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { SupplierChoice } from '../../features/quickCreate/index.ts';
import {
  Button,
  Checkbox,
  EmptyState,
  Field,
  FormDrawer,
  FormGrid,
  LineItems,
  Loaded,
  NumberInput,
  optionsOf,
  Pagination,
  Row,
  SelectField,
  useForm,
  useResetOnChange,
} from '../../kit/index.ts';
import { useDeliveryPlaces, useSeveralWarehouses } from './warehouses.ts';
import './purchases.css';

/**
 * The periods on offer, in days. A longer one raises the stock that goods on order must reach
 * before reorderRow leaves them unticked.
 */
const COVER_DAYS = [7, 14, 21, 30, 45, 60];
/** A large shop has thousands of suggestions, each with a list of suppliers. */
const PAGE_SIZE = 50;

/**
 * What somebody can change in a row. Changes are stored as a Partial of this, so a field that was
 * not touched keeps following the suggestion.
 */
type ReorderChoice = {
  /**
   * Untouched, this depends on the supplier and on what is on order; see reorderRow.
   */
  ticked: boolean;
  /**
   * The typed text, counted in the row's unit and not in stock units.
   */
  quantity: string;
  /**
   * Null means no supplier. In a stored change that differs from a missing field, which means the
   * suggested supplier still holds.
   */
  supplier_id: number | null;
  /**
   * Set in the same patch as supplier_id, so the name on the button belongs to the chosen
   * supplier.
   */
  supplier_name: string | null;
};
/**
 * One row as shown: the suggestion, the choices laid over it and the quantity read as a number.
 */
type ReorderRow = ReorderSuggestion &
  ReorderChoice & {
    /** The quantity as a number; 0 for a text that is none. */
    ordered: number;
  };
/**
 * The cover period belongs to the parent. Picking another one goes up through onCoverDays and
 * comes back as a new coverDays, which starts the choices again.
 */
type Props = { coverDays: number; onCoverDays: (days: number) => void; onClose: () => void };

/** Turns the reorder suggestions into draft orders, one for each supplier. */
export function ReorderSheet({ coverDays, onCoverDays, onClose }: Props) {
  const { t } = useT();
  // Not live: every sale would bring new suggestions, and with them the choices would start again.
  const [supplier_id, setSupplier] = useState<number | null>(null);
  // The chosen supplier narrows the list itself. Changes to rows that drop out stay in the form
  // under their keys, but such rows are not saved while they are out of the list.
  const suggestions = useQuery(
    'purchasing.reorderSuggestions',
    { days: 30, coverDays, supplier_id },
    { live: false },
  );
  // Only the total is of interest, so a page of one order is enough. It is undefined until the
  // answer is there.
  const orders = useQuery('purchasing.list', { pageSize: 1 }).data;
  const severalWarehouses = useSeveralWarehouses();
  const places = useDeliveryPlaces();
  // Stays null until somebody chooses. With several warehouses that blocks saving; with one, the
  // field is hidden and the call gets undefined.
  const [warehouse_id, setWarehouse] = useState<number | null>(null);
  const [page, setPage] = useState(1);
  const form = useForm({
    // Starts with no differences, so each row first shows its plain suggestion.
    initial: () => ({ changes: {} as Record<string, Partial<ReorderChoice>> }),
    bookedSoFar: orders?.total,
    async save() {
      // On another page nothing marks it, and its goods would be left out.
      const unread = rows.findIndex((row) => row.ticked && isUnreadNumber(row.quantity));
      // The index counts from 0 and pages from 1: row 120 is on page floor(120 / 50) + 1 = 3.
      // Returning false ends the save, with the unreadable number now in view.
      if (unread >= 0) {
        setPage(Math.floor(unread / PAGE_SIZE) + 1);
        return false;
      }
      return call('purchasing.draftReorders', {
        warehouse_id: severalWarehouses ? warehouse_id : undefined,
        lines: chosen.map(
          ({ product_id, variant_id, supplier_id, ordered, unit_cost, tax_rate, unit_id }) => {
            // The supplier_id unpacked from the row hides the filter of the same name above, so
            // each line carries its own supplier.
            const goods = { product_id, variant_id, unit_id };
            // The quantity counts units of unit_id, and unit_cost is the price for one of those.
            return { ...goods, supplier_id, quantity: ordered, unit_cost, tax_rate };
          },
        ),
      });
    },
    done: ({ orders }) => ({
      title: t('purchasing.reorder.drafted', { count: orders.length }),
      body: orders.map((order) => `${order.po_number} · ${order.supplier_name}`).join('\n'),
    }),
    failed: t('purchasing.reorder.failed'),
    onClose,
  });
  // Another period brings other suggested quantities, so choices made for the old ones are
  // dropped. A change of the supplier filter keeps them.
  useResetOnChange(coverDays, form.reset);
  // Either change can shorten the list, and the page shown before might no longer exist.
  useResetOnChange(`${coverDays} ${supplier_id}`, () => setPage(1));

  /** What another supplier than the suggested one charged last, by goods and supplier. */
  const [prices, setPrices] = useState<Record<string, Pick<ReorderSuggestion, 'unit_cost' | 'tax_rate'>>>({});
  // Looks up the last order of these goods with the given supplier and keeps its price. The
  // order's cost is for one stock unit, so it is multiplied: 0.50 at a unit_factor of 12 becomes
  // 6.00. Where that cost is null, the row's own cost stays and only the tax rate is taken.
  async function loadPrice({ product_id, variant_id, unit_factor, unit_cost }: ReorderRow, supplier: number) {
    const orders = await call('purchasing.lastOrders', { product_ids: [product_id], supplier_id: supplier });
    // The call asks by product, so the right variant has to be picked from the answer. Without a
    // match no price is stored and the row keeps the suggested one.
    const last = orders.find((order) => order.variant_id === variant_id);
    if (!last) return;
    const price = {
      unit_cost: last.unit_cost === null ? unit_cost : roundMoney(last.unit_cost * unit_factor),
      tax_rate: last.tax_rate,
    };
    // The supplier is part of the key, so a late answer for one chosen earlier can't replace the
    // price of the present one. Building on the latest state keeps answers that arrive close
    // together.
    setPrices((now) => ({ ...now, [`${keyOf({ product_id, variant_id })} ${supplier}`]: price }));
  }

  const { changes } = form.values;
  // A key typed into one row must not wait for thousands of others.
  const suggested = useMemo(
    () => (suggestions.data ?? []).map((row) => reorderRow(row, coverDays)),
    [suggestions.data, coverDays],
  );
  // Rows without a change are passed on as they are; just the changed ones are worked out again.
  // The index fits suggestions.data because suggested was mapped from it in the same order.
  const rows = suggested.map((row, place) => {
    const change = changes[keyOf(row)];
    if (!change) return row;
    // A change that leaves the supplier alone finds no entry here, and spreading undefined adds
    // nothing. The price goes over the raw suggestion and not over the finished row, so every
    // recalculation starts from the same base.
    const price = prices[`${keyOf(row)} ${change.supplier_id}`];
    return reorderRow({ ...suggestions.data![place]!, ...price }, coverDays, change);
  });
  const unsupplied = rows.filter((row) => row.supplier_id === null).length;
  // A ticked row with a quantity of 0, below 0 or unreadable is not ordered. The number on the
  // button comes from this list too.
  const chosen: ReorderRow[] = rows.filter(({ ticked, ordered }) => ticked && ordered > 0);

  /** What has no supplier can't be ordered, so it is left out. */
  function tickAll(ticked: boolean) {
    // Works on all pages, not just the one in view. Unticking takes in the rows without a supplier
    // as well. Spreading the earlier change first keeps a typed quantity or chosen supplier.
    const ticks = rows
      .filter((row) => row.supplier_id !== null || !ticked)
      .map((row) => [keyOf(row), { ...changes[keyOf(row)], ticked }] as const);
    form.set({ changes: { ...changes, ...Object.fromEntries(ticks) } });
  }

  return (
    <FormDrawer
      form={form}
      widthPx={1080}
      title={t('purchasing.reorder.title')}
      description={t('purchasing.reorder.description')}
      saveLabel={
        chosen.length > 0
          ? t('purchasing.reorder.draft_count', { count: chosen.length })
          : t('purchasing.reorder.draft')
      }
      canSave={chosen.length > 0 && (warehouse_id !== null || !severalWarehouses)}
      enterSaves={false}
    >
      <FormGrid>
        <SelectField
          label={t('purchasing.reorder.cover')}
          hint={t('purchasing.reorder.cover_hint')}
          value={coverDays}
          onChange={onCoverDays}
          options={COVER_DAYS.map((count) => ({ value: count, label: t('purchasing.days', { count }) }))}
        />
        <Field label={t('purchasing.col.supplier')}>
          <SupplierChoice value={supplier_id} onChange={setSupplier} none={t('purchasing.suppliers.all')} />
        </Field>
        {severalWarehouses && (
          <SelectField
            required
            label={t('purchasing.col.deliver_to')}
            value={warehouse_id}
            onChange={setWarehouse}
            options={optionsOf(places, t('purchasing.orders.choose_warehouse'))}
          />
        )}
      </FormGrid>
      {rows.length > 0 && (
        <Row>
          <Button type="button" size="sm" onClick={() => tickAll(true)}>
            {t('common.selection.tick_all')}
          </Button>
          <Button type="button" size="sm" onClick={() => tickAll(false)}>
            {t('common.selection.untick_all')}
          </Button>
          {unsupplied > 0 && (
            <span className="muted">{t('purchasing.reorder.without_supplier', { count: unsupplied })}</span>
          )}
        </Row>
      )}
      <Loaded query={suggestions}>
        {() =>
          rows.length === 0 ? (
            <EmptyState
              icon={PackageCheck}
              title={t('purchasing.reorder.empty')}
              message={t('purchasing.reorder.empty_hint')}
            />
          ) : (
            <ReorderLines
              rows={rows.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE)}
              onChange={(row, patch) => {
                // Merges into what was changed in this row before; replacing it would lose a typed
                // quantity when the tick changes.
                form.set({ changes: { ...changes, [keyOf(row)]: { ...changes[keyOf(row)], ...patch } } });
                // Runs only when the patch names a supplier. Nothing waits for it: the row shows
                // the new supplier at once and the price follows when it is there.
                if (patch.supplier_id) void loadPrice(row, patch.supplier_id);
              }}
            />
          )
        }
      </Loaded>
      {rows.length > PAGE_SIZE && (
        <Pagination page={page} pageSize={PAGE_SIZE} total={rows.length} onPage={setPage} />
      )}
    </FormDrawer>
  );
}

/**
 * Builds a row from a suggestion and what was changed in it. It is pure, so a row can be made
 * again at any time from the same parts.
 */
function reorderRow(
  suggestion: ReorderSuggestion,
  coverDays: number,
  change: Partial<ReorderChoice> = {},
): ReorderRow {
  const { on_hand, on_order, reorder_level, per_day, suggested, suggested_in_stock, unit_factor } =
    suggestion;
  // What is to come already would be ordered again.
  const stock = Math.max(0, on_hand) + on_order;
  // Goods on order stay unticked if stock and orders together exceed the reorder level and last
  // for the period. With 5 on hand, 40 on order, a level of 10, 2 sold per day and 14 days, 45 is
  // above 10 and at least 28. Stock below zero counts as 0.
  const isOnOrder = on_order > 0 && stock > reorder_level && stock >= per_day * coverDays;
  // Otherwise, what is on order is taken off and the rest rounded up to whole units: (30 - 6) / 12
  // gives 2, and (31 - 6) / 12 gives 3. The epsilon keeps a division that lands a hair above 2
  // from becoming 3.
  const start = isOnOrder
    ? suggested
    : Math.ceil((suggested_in_stock - on_order) / unit_factor - QUANTITY_EPSILON);
  // A supplier without a name was deleted.
  const known = suggestion.supplier_name === null ? null : suggestion.supplier_id;
  // The defaults step in only for undefined, so a supplier that was cleared to null stays cleared.
  const { supplier_id = known, quantity = String(start) } = change;
  // The order of the spreads decides: the change comes after the default tick and overrides it.
  // That default looks at the supplier after the change, so choosing one for a row that had none
  // also ticks it, unless enough is on order. An untouched quantity uses start directly and is not
  // read back from text.
  return {
    ...suggestion,
    ticked: supplier_id !== null && !isOnOrder,
    ...change,
    supplier_id,
    quantity,
    ordered: change.quantity === undefined ? start : (readNumber(quantity) ?? 0),
  };
}

/**
 * Changes go up with the row they belong to, as a patch of the changed fields.
 */
type LinesProps = {
  rows: readonly ReorderRow[];
  onChange: (row: ReorderRow, patch: Partial<ReorderChoice>) => void;
};

function ReorderLines({ rows, onChange }: LinesProps) {
  const { t, tk } = useT();
  // The key of the one row whose supplier is being chosen. The others show a plain button, so a
  // page has one supplier list at most and not fifty.
  const [choosing, setChoosing] = useState<string>();

  return (
    <div className="reorder-lines">
      <LineItems
        label={t('purchasing.reorder.title')}
        lines={rows}
        lineKey={keyOf}
        columns={[
          {
            header: t('purchasing.col.item'),
            cell: (row) => {
              // The cost is for the row's unit. The hint names that unit only where it differs
              // from a single stock unit.
              const cost = money(row.unit_cost);
              return (
                <Checkbox
                  aria-label={t('purchasing.reorder.include', { name: row.name })}
                  label={row.name}
                  hint={
                    row.unit && row.unit_factor !== 1
                      ? t('purchasing.reorder.last_cost_per', { cost, unit: row.unit })
                      : t('purchasing.reorder.last_cost', { cost })
                  }
                  checked={row.ticked}
                  onChange={() => onChange(row, { ticked: !row.ticked })}
                />
              );
            },
          },
          {
            header: t('purchasing.reorder.on_hand'),
            numeric: true,
            width: 80,
            // Stock can be below zero, and in right-to-left text the minus sign would otherwise
            // move to the wrong side.
            cell: (row) => <bdi dir="ltr">{number(row.on_hand)}</bdi>,
          },
          {
            header: t('purchasing.reorder.on_order'),
            numeric: true,
            width: 80,
            cell: (row) => (row.on_order > 0 ? number(row.on_order) : '—'),
          },
          {
            header: t('purchasing.reorder.per_day'),
            numeric: true,
            width: 80,
            cell: (row) => number(row.per_day, 2),
          },
          {
            header: t('purchasing.reorder.why'),
            cell: (row) => tk(row.reason_key, row.reason_params, row.reason),
          },
          {
            header: t('purchasing.col.supplier'),
            width: 210,
            cell: (row) => {
              const label = t('purchasing.reorder.supplier_for', { name: row.name });
              const shown = row.supplier_id === null ? t('purchasing.reorder.choose') : row.supplier_name;
              // Compared by key and not by row object, because a changed row is a new object at
              // each render.
              if (keyOf(row) !== choosing)
                return (
                  <Button
                    type="button"
                    variant="subtle"
                    size="sm"
                    className="reorder-supplier"
                    aria-label={`${label}: ${shown}`}
                    onClick={() => setChoosing(keyOf(row))}
                  >
                    {shown}
                  </Button>
                );
              return (
                <span ref={focusInput}>
                  <SupplierChoice
                    aria-label={label}
                    value={row.supplier_id}
                    onChange={(supplier_id, supplier) => {
                      // One patch for both fields. Two calls in a row would each start from the
                      // same old changes, and the second would undo the first.
                      onChange(row, { supplier_id, supplier_name: supplier?.name ?? null });
                      // Closes the list again, and the button comes back with the new name.
                      setChoosing(undefined);
                    }}
                  />
                </span>
              );
            },
          },
          {
            header: t('purchasing.reorder.order'),
            width: 140,
            cell: (row) => (
              <div className="quantity-with-unit">
                <NumberInput
                  aria-label={t('purchasing.reorder.quantity_for', { name: row.name })}
                  value={row.quantity}
                  onChange={(quantity) => onChange(row, { quantity })}
                />
                {row.unit && <span>{row.unit}</span>}
              </div>
            ),
          },
        ]}
      />
    </div>
  );
}

/**
 * Puts the cursor into the supplier list as soon as it replaces the button. It stands outside the
 * component so that it stays the same function: React calls a new ref function at each render,
 * which would pull the focus back every time. On removal React passes null, hence the question
 * mark.
 */
const focusInput = (box: HTMLElement | null) => box?.querySelector('input')?.focus();
