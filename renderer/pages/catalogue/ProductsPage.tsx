import { Download, FolderTree, Package, Plus, Ruler, Tag, Upload } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useNavigate, useParams, useSearchParams } from 'react-router';
import type { ProductDetail, ProductListRow } from '../../../main/services/catalogue/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import {
  Button,
  Card,
  EmptyState,
  Loaded,
  Pagination,
  TableSkeleton,
  useAttempt,
  useDebounced,
  usePageSize,
  useResetOnChange,
  useSavedFile,
  useServerSort,
} from '../../kit/index.ts';
import { Page } from '../../shell/Page.tsx';
import { BulkBar } from './BulkBar.tsx';
import { CatalogListManager } from './CatalogListManager.tsx';
import { ImportDialog } from './import/ImportDialog.tsx';
import type { ListKind } from './listKinds.ts';
import { ProductDetails } from './ProductDetails.tsx';
import { ProductDrawer } from './ProductDrawer.tsx';
import { NO_FILTER, ProductFilters } from './ProductFilters.tsx';
import { ProductTable } from './ProductTable.tsx';
import { useOwnWord, useSellingOutlets } from './productData.ts';
import './products.css';

/** What the business sells and uses. */
export default function ProductsPage() {
  const { t } = useT();
  const can = useApp((app) => app.can);
  const moduleOn = useApp((app) => app.moduleOn);
  const showsBrands = useApp((app) => app.settings?.pos.show_brands === true);
  const ownPlural = useOwnWord('products');
  const ownSingular = useOwnWord('product');
  const outlets = useSellingOutlets();

  const [filter, setFilter] = useState(NO_FILTER);
  const [page, setPage] = useState(1);
  const [picked, setPicked] = useState<readonly ProductListRow[]>([]);
  const { pageSize, set: setPageSize } = usePageSize('products');
  const order = useServerSort(() => setPage(1));
  const asked = { ...filter, search: useDebounced(filter.search, 220) };
  useResetOnChange(JSON.stringify(asked), () => {
    setPage(1);
    setPicked([]);
  });
  const products = useQuery(
    'products.list',
    { ...asked, ...order.params, page, pageSize },
    { keepPrevious: true },
  );

  const [viewed, setViewed] = useState<ProductDetail | null>(null);
  const [edited, setEdited] = useState<ProductDetail | 'new' | null>(null);
  const [list, setList] = useState<ListKind | null>(null);
  const { attempt } = useAttempt();
  const open = (id: number) =>
    attempt(async () => setViewed(await call('products.get', { id })), {
      failed: t('products.page.could_not_open'),
    });

  const [importing, setImporting] = useState(false);
  const exporting = useAttempt();
  const savedFile = useSavedFile();
  const exportProducts = () =>
    exporting.attempt(
      async () => {
        const file = await call('products.exportCsv');
        savedFile(file, {
          title: t('products.page.exported'),
          body: t('products.page.exported_count', { count: file.rows }),
        });
      },
      { failed: t('products.page.export_failed') },
    );

  // Other pages lead here with a product, or to make a new one.
  const { id } = useParams();
  const [query, setQuery] = useSearchParams();
  const navigate = useNavigate();
  const wantsNew = query.get('new') === '1';
  useEffect(() => {
    if (id) call('products.get', { id: Number(id) }).then(setViewed, () => {});
  }, [id]);
  useEffect(() => {
    if (!wantsNew) return;
    setEdited('new');
    setQuery({}, { replace: true });
  }, [wantsNew, setQuery]);
  function close() {
    setViewed(null);
    setEdited(null);
    if (id) navigate('/products');
  }

  const picks =
    can('product.delete') ||
    (outlets.length > 1 && can('product.edit')) ||
    (moduleOn('inventory') &&
      (can('inventory.adjust') || can('inventory.count') || can('inventory.transfer'))) ||
    (moduleOn('purchasing') && can('purchase.create')) ||
    moduleOn('labels');

  return (
    <Page
      title={ownPlural ?? t('products.page.title')}
      description={t('products.page.description')}
      actions={
        <>
          {(can('product.import') || can('product.edit')) && (
            <Button icon={Upload} onClick={() => setImporting(true)}>
              {t('common.actions.import')}
            </Button>
          )}
          {can('reports.export') && (
            <Button icon={Download} loading={exporting.busy} onClick={exportProducts}>
              {t('common.actions.export')}
            </Button>
          )}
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
          {can('product.create') && (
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
        <BulkBar
          // What was picked on another page is shown as it was then.
          picked={picked.map((row) => products.data?.rows.find((fresh) => fresh.id === row.id) ?? row)}
          outlets={outlets}
          onClear={() => setPicked([])}
        />
        <Loaded query={products} waiting={<TableSkeleton rows={8} cols={6} />}>
          {(answer) =>
            answer.total > 0 ? (
              <>
                <ProductTable
                  rows={answer.rows}
                  order={order.table}
                  picked={picks ? picked : undefined}
                  onPick={setPicked}
                  onOpen={(row) => open(row.id)}
                />
                <Pagination {...answer} onPage={setPage} onPageSize={setPageSize} />
              </>
            ) : (
              <EmptyState
                icon={Package}
                title={
                  filter.search
                    ? t('products.page.empty_search_title')
                    : ownPlural
                      ? t('products.page.empty_title_named', { name: ownPlural.toLowerCase() })
                      : t('products.page.empty_title')
                }
                message={t(
                  filter.search ? 'products.page.empty_search_message' : 'products.page.empty_message',
                )}
                action={
                  can('product.create') && (
                    <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
                      {t('products.page.add_first')}
                    </Button>
                  )
                }
              />
            )
          }
        </Loaded>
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
      <ImportDialog open={importing} onClose={() => setImporting(false)} />
      {list && <CatalogListManager kind={list} onClose={() => setList(null)} />}
    </Page>
  );
}
