/*
 * Supplies the two parts of a product list: the filters that narrow it and the columns that show
 * its rows. Both are hooks, so they must run during a component's render. Each asks for itself
 * whether the inventory module is on, which makes the low stock filter and the stock column appear
 * and vanish together. The columns also need the loaded rows, because the columns of custom fields
 * are made from them.
 */
import type { ProductListRow } from '../../../main/services/catalogue/records.ts';
import { priceShown, wholeStock } from '../../../shared/catalogue/goods.ts';
import { isServiceSku } from '../../../shared/tradeWork/serviceSkus.ts';
import { useApp, useSeesCost } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { Quantity } from '../../features/stock/index.ts';
import {
  Badge,
  filter,
  type ListColumn,
  ProductThumb,
  Tag,
  useAddress,
  useFilters,
} from '../../kit/index.ts';
import { isLow } from './productData.ts';

export function useProductFilters() {
  const { t } = useT();
  const countsStock = useApp((app) => app.moduleOn('inventory'));
  // Only a finding on the dashboard leads to these.
  const showsGaps = useAddress().params.has('gap');
  // The category query is a hook called inside this object, so the object must be built on each
  // render and not behind a condition. Filters that do not apply stay defined and are only marked
  // hidden, which keeps the set of filters the same.
  return useFilters({
    search: filter.search({ placeholder: t('products.page.search_placeholder') }),
    categoryId: filter.record({
      label: t('products.page.filter_category'),
      all: t('products.page.all_categories'),
      records: useQuery('categories.list').data,
      // A category Tea with 12 products reads "Tea (12)".
      name: (category) => `${category.name} (${category.product_count})`,
    }),
    status: filter.select({
      label: t('products.page.filter_status'),
      initial: 'active',
      options: [
        { value: 'active', label: t('products.page.status_active') },
        { value: 'inactive', label: t('products.page.status_inactive') },
        { value: 'all', label: t('products.page.status_all') },
      ],
    }),
    gap: filter.select({
      label: t('products.page.filter_gap'),
      all: t('products.page.gap_none'),
      options: [
        { value: 'price_below_cost', label: t('products.page.gap_price_below_cost') },
        { value: 'no_cost_price', label: t('products.page.gap_no_cost_price') },
        { value: 'missing_barcode', label: t('products.page.gap_missing_barcode') },
      ],
      hidden: !showsGaps,
    }),
    lowStock: filter.toggle({ label: t('products.page.low_stock_only'), hidden: !countsStock }),
  });
}

/** The program adds these itself, and each bill sets their price. */
const billsWork = ({ sku, is_gym_plan }: ProductListRow) => Boolean(is_gym_plan) || isServiceSku(sku);

/**
 * Columns that depend on a right or a module leave false in their place, so whoever takes the list
 * must accept false among the columns.
 */
export function useProductColumns(rows: readonly ProductListRow[]): (ListColumn<ProductListRow> | false)[] {
  const { t } = useT();
  const countsStock = useApp((app) => app.moduleOn('inventory'));
  const seesCost = useSeesCost();
  const custom = useCustomColumns('products', rows);
  return [
    {
      title: t('products.table.picture'),
      as: 'picture',
      cell: (row) => <ProductThumb path={row.image_path} size={34} alt={row.name} zoomable />,
    },
    {
      title: t('products.table.name'),
      field: 'name',
      // Both tests give real booleans. A bare 0 before && would be printed by React as the text 0.
      sub: (row) => (
        <>
          {row.is_active === 0 && <Badge>{t('products.table.inactive')}</Badge>}
          {billsWork(row) && <Tag>{t('products.table.bills_work')}</Tag>}
        </>
      ),
    },
    {
      title: t('products.table.sku_barcode'),
      field: 'sku',
      as: 'code',
      sub: (row) => row.barcode,
      phone: 'hidden',
    },
    { title: t('products.table.category'), field: 'category_name', phone: 'hidden' },
    seesCost && { title: t('products.table.cost'), field: 'cost_price', as: 'money', phone: 'hidden' },
    {
      title: t('products.table.price'),
      field: 'selling_price',
      as: 'money',
      cell: (row) => money(priceShown(row)),
      strong: true,
      phone: 'end',
    },
    countsStock && {
      title: t('products.table.stock'),
      field: 'stock_on_hand',
      as: 'number',
      // Goods without counted stock show a word and no figure, so a 0 here can only mean counted
      // goods.
      cell: (row) => (row.track_stock ? <Quantity value={wholeStock(row)} /> : t('products.table.service')),
      sub: (row) =>
        row.track_stock === 1 &&
        row.variant_count > 0 &&
        t('products.table.variants', { count: row.variant_count }),
      // Uncounted rows are muted, counted rows that run low get a warning, and the other counted
      // rows yield false, which is no tone.
      tone: (row) => (row.track_stock ? isLow(row) && 'warn' : 'muted'),
    },
    ...custom,
    { title: t('common.record.updated'), field: 'updated_at', as: 'stamp' },
  ];
}
