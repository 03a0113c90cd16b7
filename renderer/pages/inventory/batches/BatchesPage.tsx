/*
 * Lists batches page by page, with a search and a toggle for those close to expiry, and opens the
 * two dialogs that change them. The filter values go into the query, and its rows feed both the
 * list and the row being edited. Adding and editing have separate state: each dialog is on screen
 * while its state is set, and closing it sets that state back to null. Without the
 * inventory.adjust right, the page offers no way to add, split or open a batch.
 */
import { Layers, Plus } from 'lucide-react';
import { useState } from 'react';
import type { BatchRow } from '../../../../main/services/inventory/records.ts';
import { daysBetween } from '../../../../shared/days.ts';
import { useApp, useSeesCost } from '../../../core/app.ts';
import { today } from '../../../core/dates.ts';
import { date } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { Page } from '../../../features/page/index.ts';
import { Actions, Badge, filter, List, Row, useEditedRow, useFilters, usePages } from '../../../kit/index.ts';
import { BatchEditor } from './BatchEditor.tsx';
import { NewBatch } from './NewBatch.tsx';

/**
 * Sent with the query while the toggle is on. It is wider than the badge's range, so a batch with
 * 45 days left falls within the toggle's window but carries no badge.
 */
const EXPIRING_FILTER_DAYS = 60;
/**
 * Inclusive: 30 days left still shows the warning, 31 does not.
 */
const WARNING_DAYS = 30;

/** The batches that still hold stock, and when they expire. */
export default function BatchesPage() {
  const { t } = useT();
  const mayAdjust = useApp((app) => app.can('inventory.adjust'));
  const seesCost = useSeesCost();
  const filters = useFilters({
    search: filter.search({ placeholder: t('inventory.batches.search') }),
    expiring: filter.toggle({ label: t('inventory.batches.expiring_filter') }),
  });
  const { search, expiring } = filters.values;
  const batches = usePages('batches', 'products.batches', {
    search,
    expiringWithinDays: expiring ? EXPIRING_FILTER_DAYS : null,
  });
  const [edited, setEdited] = useEditedRow(batches.rows);
  // Null means closed, {} opens the dialog for new goods, and { from } opens it to split that
  // batch. The object is spread into the props of NewBatch, so {} leaves its from undefined.
  const [adding, setAdding] = useState<{ from?: BatchRow } | null>(null);

  // The sign of the day count picks the badge: -1 is expired, 0 to 30 warns with the number of
  // days, and 31 shows the bare date. A batch that expires today therefore still counts as
  // expiring, not expired. Without a date there is only a dash.
  function expiry({ expiry_date }: BatchRow) {
    if (!expiry_date) return '—';
    const days = daysBetween(today(), expiry_date);
    return (
      <Row>
        {date(expiry_date)}
        {days < 0 && <Badge tone="bad">{t('inventory.batches.badge.expired')}</Badge>}
        {days >= 0 && days <= WARNING_DAYS && (
          <Badge tone="warn">{t('inventory.batches.badge.days', { count: days })}</Badge>
        )}
      </Row>
    );
  }

  return (
    <Page
      title={t('inventory.batches.title')}
      description={t('inventory.batches.description')}
      actions={
        <Actions
          items={[
            mayAdjust && {
              label: t('inventory.batches.new'),
              icon: Plus,
              primary: true,
              onClick: () => setAdding({}),
            },
          ]}
        />
      }
    >
      <List
        {...batches}
        label={t('inventory.batches.title')}
        filters={filters}
        rowName={(row) => `${row.product_name} ${row.batch_no}`}
        onOpen={mayAdjust ? setEdited : undefined}
        rowActions={(row) => [
          mayAdjust && {
            label: t('inventory.batches.split'),
            ariaLabel: `${t('inventory.batches.split')}: ${row.product_name} ${row.batch_no}`,
            // NewBatch takes the product and the expiry date from this row and sends its id as
            // from_batch_id.
            onClick: () => setAdding({ from: row }),
          },
        ]}
        columns={[
          { title: t('inventory.batches.column.product'), field: 'product_name' },
          { title: t('inventory.batches.column.batch'), field: 'batch_no', as: 'code' },
          { title: t('inventory.batches.column.expires'), field: 'expiry_date', cell: expiry },
          { title: t('inventory.batches.column.quantity'), field: 'quantity', as: 'number', phone: 'end' },
          seesCost && { title: t('inventory.batches.column.cost'), field: 'cost_price', as: 'money' },
          { title: t('inventory.batches.column.warehouse'), field: 'warehouse_name' },
          {
            title: t('inventory.batches.column.received'),
            field: 'created_at',
            as: 'dateTime',
            phone: 'hidden',
          },
        ]}
        empty={{
          icon: Layers,
          title: t('inventory.batches.empty.title'),
          message: t('inventory.batches.empty.message'),
        }}
      />
      {adding && <NewBatch {...adding} onClose={() => setAdding(null)} />}
      {edited && <BatchEditor batch={edited} onClose={() => setEdited(null)} />}
    </Page>
  );
}
