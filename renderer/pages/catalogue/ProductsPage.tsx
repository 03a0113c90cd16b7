import { Package, Plus } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useNavigate, useParams, useSearchParams } from 'react-router';
import type { ProductDetail, ProductListRow } from '../../../main/services/catalogue/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import {
  Button,
  Card,
  EmptyState,
  Loaded,
  Pagination,
  TableSkeleton,
  useAttempt,
  useDebounced,
  usePages,
  usePicks,
  useResetOnChange,
} from '../../kit/index.ts';
import { BulkBar } from './BulkBar.tsx';
import { CatalogueActions } from './CatalogueActions.tsx';
import { ProductDetails } from './ProductDetails.tsx';
import { ProductDrawer } from './ProductDrawer.tsx';
import { NO_FILTER, ProductFilters } from './ProductFilters.tsx';
import { ProductTable } from './ProductTable.tsx';
import { useMayPick, useTradeTerm } from './productData.ts';
import './products.css';

/** What the business sells and uses. */
export default function ProductsPage() {
  const { t } = useT();
  const mayCreate = useApp((app) => app.can('product.create'));
  const ownPlural = useTradeTerm('products');
  const ownSingular = useTradeTerm('product');

  const [filter, setFilter] = useState(NO_FILTER);
  const asked = { ...filter, search: useDebounced(filter.search, 220) };
  const { query, table, pagination } = usePages('products', 'products.list', asked);
  const picks = usePicks<ProductListRow>();
  const mayPick = useMayPick();
  useResetOnChange(JSON.stringify(asked), picks.clear);

  const [viewed, setViewed] = useState<ProductDetail | null>(null);
  const [edited, setEdited] = useState<ProductDetail | 'new' | null>(null);
  const { attempt } = useAttempt();
  const view = (id: number) =>
    attempt(async () => setViewed(await call('products.get', { id })), {
      failed: t('products.page.could_not_open'),
    });

  // Other pages lead here with a product, or to make a new one.
  const { id } = useParams();
  const [params, setParams] = useSearchParams();
  const navigate = useNavigate();
  const wantsNew = params.get('new') === '1';
  useEffect(() => {
    if (id) call('products.get', { id: Number(id) }).then(setViewed, () => {});
  }, [id]);
  useEffect(() => {
    if (!wantsNew) return;
    setEdited('new');
    setParams({}, { replace: true });
  }, [wantsNew, setParams]);
  function close() {
    setViewed(null);
    setEdited(null);
    if (id) navigate('/products');
  }

  const rows = query.data?.rows ?? [];
  // What was picked on another page is shown as it was then.
  const picked = picks.picked.map((row) => rows.find((fresh) => fresh.id === row.id) ?? row);
  return (
    <Page
      title={ownPlural ?? t('products.page.title')}
      description={t('products.page.description')}
      actions={
        <>
          <CatalogueActions labelled={picked.length > 0 ? picked : rows} />
          {mayCreate && (
            <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
              {ownSingular
                ? t('products.page.new_named', { name: ownSingular.toLowerCase() })
                : t('products.page.new')}
            </Button>
          )}
        </>
      }
    >
      <Card padded={false}>
        <ProductFilters filter={filter} onChange={setFilter} />
        <Loaded query={query} waiting={<TableSkeleton rows={8} cols={6} />}>
          {({ rows, total }) =>
            total > 0 ? (
              <>
                <ProductTable
                  rows={rows}
                  order={table}
                  picks={mayPick ? picks : undefined}
                  onOpen={(row) => view(row.id)}
                />
                <Pagination {...pagination} />
              </>
            ) : (
              <NoProducts
                searching={JSON.stringify(filter) !== JSON.stringify(NO_FILTER)}
                onAdd={() => setEdited('new')}
              />
            )
          }
        </Loaded>
        <BulkBar picked={picked} onClear={picks.clear} />
      </Card>

      {viewed && (
        <ProductDetails
          key={viewed.id}
          product={viewed}
          onClose={close}
          onEdit={(product) => {
            setViewed(null);
            setEdited(product);
          }}
        />
      )}
      {edited && <ProductDrawer product={edited === 'new' ? null : edited} onClose={close} />}
    </Page>
  );
}

function NoProducts({ searching, onAdd }: { searching: boolean; onAdd: () => void }) {
  const { t } = useT();
  const mayCreate = useApp((app) => app.can('product.create'));
  const ownPlural = useTradeTerm('products');
  const title = ownPlural
    ? t('products.page.empty_title_named', { name: ownPlural.toLowerCase() })
    : t('products.page.empty_title');
  return (
    <EmptyState
      icon={Package}
      title={searching ? t('products.page.empty_search_title') : title}
      message={t(searching ? 'products.page.empty_search_message' : 'products.page.empty_message')}
      action={
        mayCreate && (
          <Button variant="primary" icon={Plus} onClick={onAdd}>
            {t(searching ? 'products.page.new' : 'products.page.add_first')}
          </Button>
        )
      }
    />
  );
}
