import { memo, useState } from 'react';

import { useApp } from '../../../core/app.ts';
import { useQuery } from '../../../core/queries.ts';
import { useDebounced, useDerivedState } from '../../../kit/index.ts';
import { useSearchText, useTillSettings } from '../tillContext.ts';
import { CategoryKeys, ClassicRail } from './CategoryKeys.tsx';
import { ProductGrid } from './ProductGrid.tsx';
import './catalogue.css';

const PAGE = 60;
/** The most that a search answers. */
const MOST = 500;
/** The box has a scanner's first keys until its Enter. A slow one takes this long for a code, which searches nothing. */
const SEARCH_AFTER_MS = 200;
const NONE: readonly never[] = [];

/** The products of the current search, category or brand, in the form of the till's layout. */
export function Catalogue() {
  const search = useSearchText().trim();
  return <Products query={useDebounced(search, SEARCH_AFTER_MS)} />;
}

const Products = memo(function Products({ query }: { query: string }) {
  const { till_layout: layout, show_brands } = useTillSettings();
  const railByDefault = useApp((app) => app.profile?.pos.defaultCategoryFilter ?? true);
  const [filter, setFilter] = useState<{ categoryId?: number; brandId?: number }>({});
  const [limit, setLimit] = useDerivedState(`${query} ${JSON.stringify(filter)}`, () => PAGE);

  // A search looks through everything: a forgotten category must not hide what the customer is holding.
  const scope = query ? { q: query } : filter;
  const products = useQuery('products.search', { ...scope, for_sale: true, limit }, { keepPrevious: true });
  const categories = useQuery('categories.list', {}).data ?? NONE;
  const brands = useQuery('brands.list', {}, { enabled: show_brands && layout === 'classic' }).data ?? NONE;
  const all = useQuery('products.list', { pageSize: 1 }, { enabled: layout !== 'classic' }).data;

  const categoryId = filter.categoryId ?? null;
  const onCategory = (id: number | null) => setFilter({ categoryId: id ?? undefined });
  const hasMore = limit < MOST && (products.data?.length ?? 0) >= limit;
  return (
    <section className="till-catalogue">
      {layout !== 'classic' && (
        <CategoryKeys
          form={layout === 'counter' ? 'chips' : 'rail'}
          categories={categories}
          chosen={categoryId}
          total={all?.total}
          onChoose={onCategory}
        />
      )}
      <ProductGrid
        products={products}
        query={query}
        complete={!query && !filter.categoryId && !filter.brandId}
        categories={categories}
        cut={(products.data?.length ?? 0) >= MOST}
        onMore={hasMore ? () => setLimit(Math.min(MOST, limit + PAGE)) : undefined}
      />
      {layout === 'classic' && railByDefault && (
        <ClassicRail
          categories={categories}
          categoryId={categoryId}
          onCategory={onCategory}
          brands={show_brands ? brands : NONE}
          brandId={filter.brandId ?? null}
          onBrand={(id) => setFilter({ brandId: id ?? undefined })}
        />
      )}
    </section>
  );
});
