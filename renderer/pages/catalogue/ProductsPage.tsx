import { FolderTree, Package, Plus, Ruler, Tag } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  Card,
  EmptyState,
  ErrorState,
  Pagination,
  Row,
  SearchInput,
  Select,
  TableSkeleton,
  useDebounced,
  usePageSize,
  useResetOnChange,
  useServerSort,
} from '../../kit/index.ts';
import { Page } from '../../shell/Page.tsx';
import { CatalogListManager } from './CatalogListManager.tsx';
import type { ListKind } from './listKinds.ts';
import { ProductDrawer } from './ProductDrawer.tsx';
import { ProductTable } from './ProductTable.tsx';
import { useOwnWord } from './productData.ts';
import './products.css';

const EVERYTHING = { categoryId: null as number | null, status: 'active' as Status, lowStock: false };
type Status = 'active' | 'inactive' | 'all';

/** What the business sells and uses. */
export default function ProductsPage() {
  const { t } = useT();
  const can = useApp((app) => app.can);
  const countsStock = useApp((app) => app.moduleOn('inventory'));
  const showsBrands = useApp((app) => app.settings?.pos.show_brands === true);
  const ownPlural = useOwnWord('products');
  const ownSingular = useOwnWord('product');

  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState(EVERYTHING);
  const [page, setPage] = useState(1);
  const { pageSize, set: setPageSize } = usePageSize('products');
  const order = useServerSort(() => setPage(1));
  const searched = useDebounced(search, 220);
  useResetOnChange(JSON.stringify([searched, filter, pageSize]), () => setPage(1));

  const categories = useQuery('categories.list');
  const products = useQuery(
    'products.list',
    { ...filter, ...order.params, search: searched, page, pageSize },
    { keepPrevious: true },
  );

  const [list, setList] = useState<ListKind | null>(null);
  const [edited, setEdited] = useState<number | 'new' | null>(null);

  const addProduct = can('product.create') && (
    <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
      {ownSingular
        ? t('products.page.new_named', { name: ownSingular.toLowerCase() })
        : t('products.page.new')}
    </Button>
  );

  return (
    <Page
      title={ownPlural ?? t('products.page.title')}
      description={t('products.page.description')}
      actions={
        <>
          <Button icon={FolderTree} onClick={() => setList('category')}>
            {t('products.page.categories')}
          </Button>
          <Button icon={Ruler} onClick={() => setList('unit')}>
            {t('products.page.units')}
          </Button>
          {showsBrands && (
            <Button icon={Tag} onClick={() => setList('brand')}>
              {t('products.page.brands')}
            </Button>
          )}
          {addProduct}
        </>
      }
    >
      <Card padded={false}>
        <Row className="products-filters">
          <SearchInput
            value={search}
            onChange={setSearch}
            placeholder={t('products.page.search_placeholder')}
          />
          <Select
            aria-label={t('products.page.filter_category')}
            value={filter.categoryId ?? ''}
            onChange={(event) => setFilter({ ...filter, categoryId: Number(event.target.value) || null })}
          >
            <option value="">{t('products.page.all_categories')}</option>
            {categories.data?.map((category) => (
              <option key={category.id} value={category.id}>
                {category.name} ({category.product_count})
              </option>
            ))}
          </Select>
          <Select
            aria-label={t('products.page.filter_status')}
            value={filter.status}
            onChange={(event) => setFilter({ ...filter, status: event.target.value as Status })}
          >
            <option value="active">{t('products.page.status_active')}</option>
            <option value="inactive">{t('products.page.status_inactive')}</option>
            <option value="all">{t('products.page.status_all')}</option>
          </Select>
          {countsStock && (
            <Button
              variant={filter.lowStock ? 'primary' : 'ghost'}
              aria-pressed={filter.lowStock}
              onClick={() => setFilter({ ...filter, lowStock: !filter.lowStock })}
            >
              {t('products.page.low_stock_only')}
            </Button>
          )}
        </Row>
        {products.error ? (
          <ErrorState message={products.error} onRetry={products.refresh} />
        ) : !products.data ? (
          <TableSkeleton rows={8} cols={6} />
        ) : products.data.total === 0 ? (
          <EmptyState
            icon={Package}
            title={
              search
                ? t('products.page.empty_search_title')
                : ownPlural
                  ? t('products.page.empty_title_named', { name: ownPlural.toLowerCase() })
                  : t('products.page.empty_title')
            }
            message={t(search ? 'products.page.empty_search_message' : 'products.page.empty_message')}
            action={
              can('product.create') && (
                <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
                  {t('products.page.add_first')}
                </Button>
              )
            }
          />
        ) : (
          <>
            <ProductTable rows={products.data.rows} order={order.table} onOpen={(row) => setEdited(row.id)} />
            <Pagination {...products.data} onPage={setPage} onPageSize={setPageSize} />
          </>
        )}
      </Card>
      <ProductDrawer product={edited} onClose={() => setEdited(null)} />
      <CatalogListManager kind={list} onClose={() => setList(null)} />
    </Page>
  );
}
