/*
 * Lays out the controls that choose the product, place, variation and days of a stock history.
 * None of these choices is kept here: the current values come in as props, and a new choice goes
 * out through a callback, after which the parent has to pass the new value back. Branches and
 * variations are queried here, while the warehouses come from the parent because they depend on
 * the chosen branch.
 */
import { wholeStock } from '../../../../shared/catalogue/goods.ts';
import { startOfMonth, today } from '../../../core/dates.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import type { Dated } from '../../../core/useDatedState.ts';
import { ProductPicker } from '../../../features/catalogue/index.ts';
import { Chip, type DateRange, DateRangePicker, Row, Select } from '../../../kit/index.ts';

/**
 * Null in a field means that it does not narrow the history.
 */
export type HistoryScope = {
  branchId: number | null;
  warehouseId: number | null;
  variantId: number | null;
};

type Named = { id: number; name: string };

type Props = {
  /** 0 for none. */
  productId: number;
  onProduct: (id: number) => void;
  /** Those of the chosen branch. */
  warehouses: readonly Named[];
  period: DateRange;
  onPeriod: (period: Dated<DateRange>) => void;
  scope: HistoryScope;
  /**
   * Gets just the fields that change, so the parent has to merge them into the scope it holds.
   */
  onChange: (patch: Partial<HistoryScope>) => void;
  onRefresh: () => void;
};

export function HistoryFilters(props: Props) {
  const { productId, onProduct, warehouses, period, onPeriod, scope, onChange, onRefresh } = props;
  const { t } = useT();
  const branches = useQuery('branches.list').data ?? [];
  // Without a product there is nothing to ask for, so the query waits. Until its data arrives the
  // list is empty and the select for variations stays away.
  const variants =
    useQuery('products.variants', { product_id: productId }, { enabled: productId !== 0 }).data ?? [];
  const thisMonth = t('inventory.history.this_month');
  // Choosing a branch also clears the warehouse, which might belong to another branch and would
  // then be missing from the new list. The selects for branch and warehouse need at least two
  // records to appear, but one variation is enough. The chip for the month passes a function
  // instead of fixed dates, so the first of the month and today are worked out when it is called.
  return (
    <Row className="history-filters" data-no-print>
      <div className="history-product">
        <ProductPicker
          wholeProduct
          autoFocus={productId === 0}
          placeholder={t('inventory.history.picker.placeholder')}
          emptyText={t('inventory.history.picker.empty')}
          detail={(product) => number(wholeStock(product))}
          onPick={({ product }) => onProduct(product.id)}
        />
      </div>
      {branches.length > 1 && (
        <RecordSelect
          label={t('inventory.history.filter.branch')}
          all={t('inventory.history.filter.all_branches')}
          records={branches}
          value={scope.branchId}
          onChange={(branchId) => onChange({ branchId, warehouseId: null })}
        />
      )}
      {warehouses.length > 1 && (
        <RecordSelect
          label={t('inventory.history.filter.warehouse')}
          all={t('inventory.history.filter.all_warehouses')}
          records={warehouses}
          value={scope.warehouseId}
          onChange={(warehouseId) => onChange({ warehouseId })}
        />
      )}
      {productId !== 0 && variants.length > 0 && (
        <RecordSelect
          label={t('inventory.history.filter.variation')}
          all={t('inventory.history.filter.every_variation')}
          records={variants}
          value={scope.variantId}
          onChange={(variantId) => onChange({ variantId })}
        />
      )}
      <Chip
        pressed={period.key === 'month'}
        onClick={() =>
          onPeriod(() => ({ key: 'month', from: startOfMonth(), to: today(), label: thisMonth }))
        }
      >
        {thisMonth}
      </Chip>
      <DateRangePicker value={period} onChange={onPeriod} onRefresh={onRefresh} />
    </Row>
  );
}

type RecordSelectProps = {
  label: string;
  all: string;
  records: readonly Named[];
  value: number | null;
  onChange: (id: number | null) => void;
};

/**
 * An option holds text, so null is shown as '' and turned back on change: Number('') is 0, which
 * becomes null, while '7' becomes 7. An id of 0 could therefore not be chosen.
 */
function RecordSelect({ label, all, records, value, onChange }: RecordSelectProps) {
  return (
    <Select
      aria-label={label}
      value={value ?? ''}
      onChange={(event) => onChange(Number(event.target.value) || null)}
    >
      <option value="">{all}</option>
      {records.map(({ id, name }) => (
        <option key={id} value={id}>
          {name}
        </option>
      ))}
    </Select>
  );
}
