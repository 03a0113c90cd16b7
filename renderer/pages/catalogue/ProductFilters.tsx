/*
 * Draws the filter bar above the product list and keeps no state of its own. Every control reports
 * a complete new filter to the caller, which passes it back in as the value to show.
 */
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Button, Row, SearchInput, Select } from '../../kit/index.ts';

export type ProductFilter = {
  search: string;
  /**
   * Null stands for all categories.
   */
  categoryId: number | null;
  status: 'active' | 'inactive' | 'all';
  lowStock: boolean;
};

/**
 * Not quite everything: inactive products stay hidden until the status is changed.
 */
export const NO_FILTER: ProductFilter = { search: '', categoryId: null, status: 'active', lowStock: false };

type Props = { filter: ProductFilter; onChange: (filter: ProductFilter) => void };

/** Which products the list shows. */
export function ProductFilters({ filter, onChange }: Props) {
  const { t } = useT();
  const countsStock = useApp((app) => app.moduleOn('inventory'));
  const categories = useQuery('categories.list').data ?? [];
  // Lays one changed field over the current filter, so the other choices survive.
  const change = (patch: Partial<ProductFilter>) => onChange({ ...filter, ...patch });
  // The option for all categories has an empty value. Number('') is 0, and "|| null" turns that
  // into null, while "12" becomes the id 12. The button for low stock appears only with the
  // inventory module.
  return (
    <Row className="products-filters">
      <SearchInput
        value={filter.search}
        onChange={(search) => change({ search })}
        placeholder={t('products.page.search_placeholder')}
      />
      <Select
        aria-label={t('products.page.filter_category')}
        value={filter.categoryId ?? ''}
        onChange={(event) => change({ categoryId: Number(event.target.value) || null })}
      >
        <option value="">{t('products.page.all_categories')}</option>
        {categories.map((category) => (
          <option key={category.id} value={category.id}>
            {category.name} ({category.product_count})
          </option>
        ))}
      </Select>
      <Select
        aria-label={t('products.page.filter_status')}
        value={filter.status}
        onChange={(event) => change({ status: event.target.value as ProductFilter['status'] })}
      >
        <option value="active">{t('products.page.status_active')}</option>
        <option value="inactive">{t('products.page.status_inactive')}</option>
        <option value="all">{t('products.page.status_all')}</option>
      </Select>
      {countsStock && (
        <Button
          variant={filter.lowStock ? 'primary' : 'ghost'}
          aria-pressed={filter.lowStock}
          onClick={() => change({ lowStock: !filter.lowStock })}
        >
          {t('products.page.low_stock_only')}
        </Button>
      )}
    </Row>
  );
}
