/*
 * Draws the controls that narrow a report and the chips for the filters in force. Both parts read
 * and change the same ReportFilters object and hold no state of their own. FilterRow picks a
 * control for each filter, and AppliedFilters lets the reader take filters away one by one or all
 * together. The row limit is separate: it comes in as a number and goes back through onLimit.
 */
import { useT } from '../../core/language.ts';
import { ProductPicker } from '../../features/catalogue/index.ts';
import { CustomerChoice, SupplierChoice } from '../../features/quickCreate/index.ts';
import { Chip, RemovableChip, Select } from '../../kit/index.ts';
import type { FilterSelect, ReportFilters } from './useReportFilters.ts';

const ROW_LIMITS = [100, 250, 500, 1000, 2500, 5000, 10_000];

type FilterRowProps = { filters: ReportFilters; limit: number | undefined; onLimit: (limit: number) => void };

export function FilterRow({ filters, limit, onLimit }: FilterRowProps) {
  const { t } = useT();
  const { selects, values, showsProduct } = filters;
  // A limit of undefined means the report has none, so with no selects and no product filter there
  // is nothing to draw.
  if (selects.length === 0 && !showsProduct && !limit) return null;
  // Customers and suppliers go through pick with the chosen record, while the plain select goes
  // through set with an id.
  const control = ({ filter, label, all, choices }: FilterSelect) => {
    const found = filters.picked(filter);
    const search = { 'aria-label': label, placeholder: all, none: all, existing: true };
    // The customer control takes a record with a phone field. The picked filter value is completed
    // with null for it.
    if (filter === 'customer')
      return (
        <CustomerChoice
          key={filter}
          {...search}
          value={found && { ...found, phone: null }}
          onChange={(customer) => filters.pick(filter, customer)}
        />
      );
    // Unlike the customer control, this one takes just the id as its value and gives the record as
    // the second argument of onChange.
    if (filter === 'supplier')
      return (
        <SupplierChoice
          key={filter}
          {...search}
          value={found?.id ?? null}
          onChange={(_, supplier) => filters.pick(filter, supplier)}
        />
      );
    // The first option has an empty value, so choosing it sets the filter to '', the same value
    // the chips use to clear one.
    return (
      <Select
        key={filter}
        aria-label={label}
        value={values[filter] ?? ''}
        onChange={(event) => filters.set(filter, event.target.value)}
      >
        <option value="">{all}</option>
        {choices.map(({ id, name, text }) => (
          <option key={id} value={id}>
            {text ?? name}
          </option>
        ))}
      </Select>
    );
  };
  // Movement is held back from the first group and drawn after the product, so the order is other
  // filters, product, movement, row limit. A chosen product replaces its picker with a chip, which
  // must be removed before another can be picked.
  return (
    <div className="report-filters" data-no-print>
      {selects.filter(({ filter }) => filter !== 'movement').map(control)}
      {showsProduct &&
        (values.product ? (
          <RemovableChip
            label={filters.picked('product')?.name ?? ''}
            removeLabel={t('reports.filter.clear_product')}
            onRemove={() => filters.set('product', '')}
          />
        ) : (
          <ProductPicker
            wholeProduct
            placeholder={t('reports.filter.any_product')}
            onPick={({ product }) => filters.pick('product', product)}
          />
        ))}
      {selects.filter(({ filter }) => filter === 'movement').map(control)}
      {limit && (
        <Select
          aria-label={t('reports.filter.row_limit')}
          value={limit}
          onChange={(event) => onLimit(Number(event.target.value))}
        >
          {ROW_LIMITS.map((count) => (
            <option key={count} value={count}>
              {t('reports.filter.rows', { count })}
            </option>
          ))}
        </Select>
      )}
    </div>
  );
}

export function AppliedFilters({ filters }: { filters: ReportFilters }) {
  const { t } = useT();
  // Without an applied filter the clear-all chip goes too, as it would have nothing to clear.
  if (filters.applied.length === 0) return null;
  return (
    <>
      {filters.applied.map(({ filter, text }) => (
        <RemovableChip key={filter} label={text} onRemove={() => filters.set(filter, '')} />
      ))}
      <span data-no-print>
        <Chip onClick={filters.clear}>{t('reports.page.clear_all')}</Chip>
      </span>
    </>
  );
}
