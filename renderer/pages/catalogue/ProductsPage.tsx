/*
 * Lists the products page by page, with filters, picking and bulk actions, and opens one for
 * viewing or editing. The filter values drive both the page query and the picks, and the loaded
 * rows in turn shape the columns. Two pieces of state decide what lies over the list: the product
 * being viewed and the one being edited. A click on a row, the address or the add button sets one
 * of them, and a shared close function clears both and tidies the address.
 */
import { History, Package, Plus } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useLocation, useNavigate, useParams } from 'react-router';
import type { ProductDetail, ProductListRow } from '../../../main/services/catalogue/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useTradeTerm } from '../../core/tradeTerms.ts';
import { Page } from '../../features/page/index.ts';
import { useStockHistory } from '../../features/stock/index.ts';
import { Button, List, useAddressFlag, useAttempt, usePages, usePicks } from '../../kit/index.ts';
import { BulkActions } from './BulkActions.tsx';
import { CatalogueActions } from './CatalogueActions.tsx';
import { ProductDetails } from './ProductDetails.tsx';
import { ProductDrawer } from './ProductDrawer.tsx';
import { useMayPick } from './productData.ts';
import { useProductColumns, useProductFilters } from './productList.tsx';
import './products.css';

/** What the business sells and uses. */
export default function ProductsPage() {
  const { t } = useT();
  const mayCreate = useApp((app) => app.can('product.create'));
  const mayPick = useMayPick();
  const openHistory = useStockHistory();
  const plural = useTradeTerm('products');
  const singular = useTradeTerm('product');
  const title = plural ?? t('products.page.title');

  const filters = useProductFilters();
  // The same filter values go to the picks below, so that both work from one set of filters.
  const products = usePages('products', 'products.list', filters.values);
  const columns = useProductColumns(products.rows);
  // Picks can outlast the page of rows they were made on. For the bulk actions and labels each is
  // swapped for the loaded row with the same id where there is one, so that they work with its
  // current values.
  const picks = usePicks<ProductListRow>(filters.values);
  // What was picked on another page is shown as it was then.
  const picked = picks.picked.map((row) => products.rows.find((fresh) => fresh.id === row.id) ?? row);

  // Holds the full detail, which a list row lacks, so it is filled from a call and not from the
  // row clicked.
  const [viewed, setViewed] = useState<ProductDetail | null>(null);
  // A new product needs a marker of its own, because null already means that the drawer is closed.
  // The marker is turned into null when it is handed to the drawer, which takes that as a product
  // yet to be made.
  const [edited, setEdited] = useState<ProductDetail | 'new' | null>(null);
  const { attempt } = useAttempt();
  // The details appear once the call has answered; if it fails, the message is shown and what was
  // open stays as it was.
  const view = ({ id }: ProductListRow) =>
    attempt(async () => setViewed(await call('products.get', { id })), {
      failed: t('products.page.could_not_open'),
    });

  // Other pages lead here with a product, or to make a new one.
  const { id } = useParams();
  const { search } = useLocation();
  const navigate = useNavigate();
  useAddressFlag('new', () => setEdited('new'));
  // Depends on the id alone, so it runs on arrival and when the address names another product, not
  // on each render. The id is text in the address and is made a number for the call. A failed call
  // is dropped without a message, which leaves the list on show.
  useEffect(() => {
    if (id) call('products.get', { id: Number(id) }).then(setViewed, () => {});
  }, [id]);
  // Used by both the details and the drawer. When the address names a product it goes back to the
  // plain list, since loading the page again at that address would open the product again. The
  // search part is carried over, so what it holds is not lost.
  function close() {
    setViewed(null);
    setEdited(null);
    if (id) void navigate(`/products${search}`);
  }

  // Without the permission this gives false, which React draws as nothing, so callers can place
  // the result without a test of their own.
  const addButton = (label: string) =>
    mayCreate && (
      <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
        {label}
      </Button>
    );

  return (
    <Page
      title={title}
      description={t('products.page.description')}
      actions={
        <>
          <CatalogueActions labelled={picked.length > 0 ? picked : products.rows} />
          {addButton(
            singular
              ? t('products.page.new_named', { name: singular.toLowerCase() })
              : t('products.page.new'),
          )}
        </>
      }
    >
      <List
        {...products}
        label={title}
        filters={filters}
        columns={columns}
        onOpen={view}
        rowActions={(row) => [
          openHistory !== null &&
            row.track_stock === 1 && {
              label: t('products.page.stock_history'),
              ariaLabel: t('products.table.stock_history_for', { name: row.name }),
              icon: History,
              iconOnly: true,
              // Offered just for rows with tracked stock, and when a history opener exists;
              // otherwise the entry in the array is false.
              onClick: () => openHistory(row),
            },
        ]}
        selection={
          mayPick && {
            picks,
            actions: <BulkActions picked={picked} onDone={picks.clear} />,
            labels: {
              all: t('products.bulk_select.all'),
              one: ({ name }) => t('products.bulk_select.one', { name }),
              count: t('products.bulk_select.count', { count: picked.length }),
              clear: t('products.bulk_select.clear'),
            },
          }
        }
        labels={{
          open: ({ name }) => t('products.table.view_row', { name }),
          actions: t('products.table.actions'),
        }}
        empty={
          filters.active
            ? {
                icon: Package,
                title: t('products.page.empty_search_title'),
                message: t('products.page.empty_search_message'),
                action: addButton(t('products.page.new')),
              }
            : {
                icon: Package,
                title: plural
                  ? t('products.page.empty_title_named', { name: plural.toLowerCase() })
                  : t('products.page.empty_title'),
                message: t('products.page.empty_message'),
                action: addButton(t('products.page.add_first')),
              }
        }
      />
      {viewed && (
        <ProductDetails
          key={viewed.id}
          product={viewed}
          onClose={close}
          onEdit={(product) => {
            // Clearing the viewed product first keeps the details from staying open beside the
            // drawer. The address keeps its id meanwhile, and as that has not changed, the effect
            // above does not bring the details back.
            setViewed(null);
            setEdited(product);
          }}
        />
      )}
      {edited && <ProductDrawer product={edited === 'new' ? null : edited} onClose={close} />}
    </Page>
  );
}
