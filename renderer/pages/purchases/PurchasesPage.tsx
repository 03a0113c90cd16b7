/*
 * Lists the orders to suppliers, filtered by search text and status, and leads on to a single
 * order, a new one or the reorder sheet. The filter values feed the paged query, whose rows also
 * supply the custom columns. Rights decide which actions show, and the sheet's open state and its
 * cover days are held here.
 */
import { Download, PackageSearch, Plus, ShoppingCart } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { PURCHASE_STATUSES } from '../../../shared/purchasing/statuses.ts';
import { useApp } from '../../core/app.ts';
import { money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, Button, filter, List, useAddressFlag, useFilters, usePages } from '../../kit/index.ts';
import { ReorderSheet } from './ReorderSheet.tsx';
import { usePurchaseExport } from './usePurchaseExport.ts';
import { useSeveralWarehouses } from './warehouses.ts';

/** The orders to suppliers. */
export default function PurchasesPage() {
  const { t } = useT();
  const navigate = useNavigate();
  const mayCreate = useApp((app) => app.can('purchase.create'));
  // Narrower than on the page of a single order, where purchase.create is enough to export as
  // well.
  const mayExport = useApp((app) => app.can('reports.export'));
  const severalWarehouses = useSeveralWarehouses();
  // The choices come from the shared list of statuses, so a status added there needs a text under
  // purchasing.orders.status too.
  const filters = useFilters({
    search: filter.search({ placeholder: t('purchasing.orders.search') }),
    status: filter.select({
      label: t('purchasing.col.status'),
      all: t('purchasing.orders.all_statuses'),
      options: PURCHASE_STATUSES.map((value) => ({ value, label: t(`purchasing.orders.status.${value}`) })),
    }),
  });
  const orders = usePages('purchase-orders', 'purchasing.list', filters.values);
  const custom = useCustomColumns('purchase_orders', orders.rows);
  // No id is passed, unlike on the order page, which exports just its own order.
  const exporting = usePurchaseExport({}, t('purchasing.orders.exported'));
  const [reordering, setReordering] = useState(false);
  // An address with the reorder flag opens the sheet, but the right is checked here too: without
  // purchase.create the state is set to false and nothing opens.
  useAddressFlag('reorder', () => setReordering(mayCreate));
  // Held here because the sheet is unmounted on closing. Set it to 30, close and reopen, and it is
  // still 30; leaving the page brings back 14.
  const [coverDays, setCoverDays] = useState(14);
  // Shared by the action at the top and the button in the empty list, so both lead to the same
  // blank order.
  const startOrder = () => void navigate('/purchases/new');

  // Entries that come out as false, such as the warehouse column when there is one warehouse,
  // stand for things to leave out of the actions and columns.
  return (
    <Page
      title={t('purchasing.orders.title')}
      description={t('purchasing.orders.description')}
      actions={
        <Actions
          items={[
            mayExport && { label: t('common.actions.export'), icon: Download, ...exporting },
            mayCreate && {
              label: t('purchasing.reorder.open'),
              icon: PackageSearch,
              onClick: () => setReordering(true),
            },
            mayCreate && {
              label: t('purchasing.orders.new'),
              icon: Plus,
              primary: true,
              onClick: startOrder,
            },
          ]}
        />
      }
    >
      <List
        {...orders}
        label={t('purchasing.orders.title')}
        filters={filters}
        onOpen={({ id }) => navigate(`/purchases/${id}`)}
        columns={[
          { title: t('purchasing.col.po'), field: 'po_number', as: 'code' },
          { title: t('purchasing.col.supplier'), field: 'supplier_name', phone: 'bare' },
          severalWarehouses && { title: t('purchasing.col.deliver_to'), field: 'warehouse_name' },
          { title: t('purchasing.col.ordered'), field: 'order_date', as: 'date' },
          { title: t('purchasing.col.items'), field: 'item_count', as: 'number', phone: 'hidden' },
          { title: t('purchasing.col.total'), field: 'total', as: 'money', strong: true, phone: 'end' },
          {
            title: t('purchasing.col.outstanding'),
            as: 'money',
            // An amount of zero or less shows as a dash, so orders with something left to pay
            // stand out.
            cell: ({ owed }) => (owed > 0 ? money(owed) : '—'),
          },
          { title: t('purchasing.col.status'), field: 'status', as: 'status', phone: 'bare' },
          ...custom,
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp' },
        ]}
        empty={{
          icon: ShoppingCart,
          title: t('purchasing.orders.empty'),
          message: t('purchasing.orders.empty_hint'),
          action: mayCreate && (
            <Button variant="primary" icon={Plus} onClick={startOrder}>
              {t('purchasing.orders.new')}
            </Button>
          ),
        }}
      />
      {reordering && (
        <ReorderSheet coverDays={coverDays} onCoverDays={setCoverDays} onClose={() => setReordering(false)} />
      )}
    </Page>
  );
}
