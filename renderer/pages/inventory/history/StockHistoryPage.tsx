/*
 * Shows the stock ledger of one product, with its figures, filters, movement list, CSV export and
 * printing. The product comes from the address, and the filters, groups and sort order are
 * gathered in one object that the list, the export and the print request share, so that all three
 * ask about the same movements. The list adds a page to it, the print request asks for everything.
 * Printing first fetches that full result, then renders it as a ledger, and opens the print dialog
 * last.
 */
import { Download, PackageSearch, Printer } from 'lucide-react';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import type { StockHistoryResult } from '../../../../main/services/inventory/history/records.ts';
import type { StockHistoryGroupKey } from '../../../../shared/inventory/stockMovements.ts';
import { useApp } from '../../../core/app.ts';
import { call } from '../../../core/calls.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Page } from '../../../features/page/index.ts';
import { useWarehouses } from '../../../features/stock/index.ts';
import {
  Actions,
  Card,
  EmptyState,
  ErrorState,
  Pagination,
  TableSkeleton,
  useAddress,
  useAttempt,
  useDateRange,
  useDerivedState,
  usePageSize,
  useResetOnChange,
  useSavedFile,
} from '../../../kit/index.ts';
import { HistoryFigures } from './HistoryFigures.tsx';
import { HistoryFilters, type HistoryScope } from './HistoryFilters.tsx';
import { GroupChips, MovementList } from './MovementList.tsx';
import { PrintHeading, PrintLedger } from './PrintLedger.tsx';
import './history.css';

/** The stock ledger of the product in "?product=". */
export default function StockHistoryPage() {
  const { t } = useT();
  const mayExport = useApp((app) => app.can('reports.export'));
  const address = useAddress();
  // A missing, empty or non-numeric parameter gives 0, which stands for no product chosen: the
  // query stays off and the page has no actions.
  const productId = Number(address.params.get('product')) || 0;

  const [period, setPeriod] = useDateRange('30');
  const [scope, setScope] = useState<HistoryScope>({ branchId: null, warehouseId: null, variantId: null });
  // A variant belongs to one product, so it can't outlast a change of product. The branch and
  // warehouse are kept.
  useResetOnChange(productId, () => setScope((now) => ({ ...now, variantId: null })));
  const [groups, setGroups] = useDerivedState<StockHistoryGroupKey[]>(productId, () => []);
  const [sort, setSort] = useState<'asc' | 'desc'>('desc');
  // No chosen group is sent as null, not as an empty list.
  const asked = {
    productId,
    ...scope,
    from: period.from,
    to: period.to,
    groups: groups.length > 0 ? groups : null,
    sort,
  };
  const { pageSize, set: onPageSize } = usePageSize('stock-history');
  // The key is text because "asked" is a new object on each render and would never equal the last
  // one. Any change of filter, sort order or page size changes the text, and the page number
  // belongs to that text.
  const [page, setPage] = useDerivedState(JSON.stringify([asked, pageSize]), () => 1);

  const query = useQuery(
    'inventory.stockHistory',
    { ...asked, page, pageSize },
    { enabled: productId !== 0, keepPrevious: true },
  );
  // With keepPrevious the query can still hold the last product's answer after the address has
  // moved on. Comparing the ids keeps those figures from showing under the new product.
  const history = query.data?.product.id === productId ? query.data : null;
  const warehouses = (useWarehouses() ?? []).filter(
    (one) => !scope.branchId || one.branch_id === scope.branchId,
  );
  // The warehouse is worth showing only when rows can come from more than one: none is picked, and
  // the branch in scope has at least two.
  const showWarehouse = !scope.warehouseId && warehouses.length > 1;

  const exporting = useAttempt();
  const tellSaved = useSavedFile();
  // The export sends the filters without a page, so its count is that of the rows in the file and
  // not of those on screen.
  async function exportCsv() {
    const file = await call('inventory.exportStockHistory', asked);
    tellSaved(file, {
      title: t('inventory.history.export.done'),
      body: t('inventory.history.movements', { count: file.rows }),
    });
  }

  const printing = useAttempt();
  // The full ledger is tied to the query's data, so that it doesn't stay beside figures that were
  // loaded after it.
  const [snapshot, setSnapshot] = useDerivedState<StockHistoryResult | null>(query.data, () => null);
  async function print() {
    const everything = await call('inventory.stockHistory', { ...asked, all: true });
    // The ledger has to be in the page before it is laid out for paper.
    flushSync(() => setSnapshot(everything));
    // The dialog takes the page as it stands at this moment. A plain setSnapshot would render
    // later, and the paper would lack the ledger.
    window.print();
  }

  function body() {
    // This has to come before the check for history: without a product the query never runs, and
    // the skeleton would stay for good.
    if (!productId) {
      return (
        <EmptyState
          icon={PackageSearch}
          title={t('inventory.history.empty.choose_title')}
          message={t('inventory.history.empty.choose_message')}
        />
      );
    }
    // An error replaces the content only when there is nothing to show for this product. Otherwise
    // the history already loaded stays in view.
    if (!history)
      return query.error ? <ErrorState message={query.error} onRetry={query.refresh} /> : <TableSkeleton />;
    return (
      <>
        <HistoryFigures history={history} />
        {snapshot && <PrintLedger history={snapshot} showWarehouse={showWarehouse} />}
        <Card padded={false} data-no-print>
          <GroupChips counts={history.group_counts} value={groups} onChange={setGroups} />
          <MovementList
            history={history}
            showWarehouse={showWarehouse}
            filtered={groups.length > 0}
            sort={sort}
            onSort={setSort}
          />
          {history.total > 0 && (
            <Pagination
              page={history.page}
              pageSize={history.pageSize}
              total={history.total}
              onPage={setPage}
              onPageSize={onPageSize}
            />
          )}
        </Card>
      </>
    );
  }

  return (
    <Page
      title={t('inventory.history.title')}
      description={t('inventory.history.description')}
      actions={
        productId !== 0 && (
          <Actions
            items={[
              {
                label: t('inventory.history.action.print'),
                icon: Printer,
                disabled: !history,
                loading: printing.busy,
                onClick: () => printing.attempt(print, { failed: t('inventory.history.print.failed') }),
              },
              mayExport && {
                label: t('common.actions.export'),
                icon: Download,
                disabled: !history,
                loading: exporting.busy,
                onClick: () => exporting.attempt(exportCsv, { failed: t('inventory.history.export.failed') }),
              },
            ]}
          />
        )
      }
    >
      <PrintHeading history={history} />
      <HistoryFilters
        productId={productId}
        onProduct={(id) => address.set({ product: String(id) })}
        warehouses={warehouses}
        period={period}
        onPeriod={setPeriod}
        scope={scope}
        onChange={(patch) => setScope({ ...scope, ...patch })}
        onRefresh={query.revalidate}
      />
      {body()}
    </Page>
  );
}
