/*
 * Lists the suppliers page by page with a search, and starts everything that can be done with
 * them: opening one, adding, paying and exporting. The search values feed both the list query and
 * the export, so the two work from the same filter. Adding and paying each have their own state,
 * which mounts the editor or the payment dialog while it is set. Permissions decide which of the
 * actions are offered.
 */
import { Download, Plus, Truck } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useCustomColumns } from '../../features/customFields/index.ts';
import { Page } from '../../features/page/index.ts';
import {
  Actions,
  Button,
  filter,
  List,
  useAttempt,
  useEditedRow,
  useFilters,
  usePages,
  useSavedFile,
} from '../../kit/index.ts';
import { PaySupplierDialog } from './PaySupplierDialog.tsx';
import { SupplierEditor } from './SupplierEditor.tsx';
import { termsText } from './termsText.ts';

export function SupplierList() {
  const { t } = useT();
  const navigate = useNavigate();
  const mayManage = useApp((app) => app.can('supplier.manage'));
  const mayExport = useApp((app) => app.can('reports.export'));
  const filters = useFilters({ search: filter.search({ placeholder: t('purchasing.suppliers.search') }) });
  const suppliers = usePages('suppliers', 'suppliers.list', filters.values);
  // Builds extra columns from the loaded rows; they are placed between the balance and the time of
  // the last update.
  const custom = useCustomColumns('suppliers', suppliers.rows);
  const [adding, setAdding] = useState(false);
  // Setting a row opens the payment dialog for that supplier, and setting null closes it.
  const [paying, setPaying] = useEditedRow(suppliers.rows);

  const exporting = useAttempt();
  const reportSaved = useSavedFile();
  // Sends the filter values, not the rows on screen, and takes the count for the message from the
  // reply. A failed call throws before reportSaved runs, so no success is announced, and the
  // attempt around this function shows the failure text.
  async function exportCsv() {
    const saved = await call('suppliers.exportCsv', filters.values);
    const body = t('purchasing.suppliers.count', { count: saved.rows });
    reportSaved(saved, { title: t('purchasing.suppliers.exported'), body });
  }

  // The empty list has two titles, because no match for a search is a different matter from having
  // no suppliers yet. The editor exists only while adding is true, so each opening mounts a new
  // one.
  return (
    <Page
      title={t('purchasing.suppliers.title')}
      description={t('purchasing.suppliers.description')}
      actions={
        <Actions
          items={[
            mayExport && {
              label: t('common.actions.export'),
              icon: Download,
              loading: exporting.busy,
              onClick: () => exporting.attempt(exportCsv, { failed: t('purchasing.export_failed') }),
            },
            mayManage && {
              label: t('purchasing.suppliers.new'),
              icon: Plus,
              primary: true,
              onClick: () => setAdding(true),
            },
          ]}
        />
      }
    >
      <List
        {...suppliers}
        label={t('purchasing.suppliers.title')}
        filters={filters}
        onOpen={({ id }) => navigate(`/suppliers/${id}`)}
        columns={[
          { title: t('purchasing.col.supplier'), field: 'name' },
          { title: t('purchasing.suppliers.contact'), field: 'contact_person' },
          {
            title: t('purchasing.suppliers.phone'),
            field: 'phone',
            as: 'code',
            // A phone number keeps its left-to-right order even when the interface language runs
            // from right to left. A missing number shows as a dash.
            cell: ({ phone }) => <bdi dir="ltr">{phone ?? '—'}</bdi>,
          },
          { title: t('purchasing.suppliers.terms'), field: 'credit_days', cell: termsText },
          {
            title: t('purchasing.suppliers.we_owe'),
            field: 'balance',
            as: 'money',
            // A balance above zero is money owed to the supplier. The same test offers the pay
            // action below, so a balance of 0 or -20 gets neither the warning nor the action.
            tone: ({ balance }) => balance > 0 && 'warn',
            phone: 'end',
          },
          ...custom,
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp' },
        ]}
        rowActions={(supplier) => [
          mayManage &&
            supplier.balance > 0 && {
              label: t('purchasing.pay.open'),
              ariaLabel: t('purchasing.pay.title', { name: supplier.name }),
              onClick: () => setPaying(supplier),
            },
        ]}
        empty={{
          icon: Truck,
          title: t(filters.active ? 'purchasing.suppliers.no_matches' : 'purchasing.suppliers.empty'),
          message: t('purchasing.suppliers.empty_hint'),
          action: mayManage && (
            <Button variant="primary" icon={Plus} onClick={() => setAdding(true)}>
              {t('purchasing.suppliers.add_one')}
            </Button>
          ),
        }}
      />
      {adding && <SupplierEditor supplier={null} onClose={() => setAdding(false)} />}
      {paying && <PaySupplierDialog supplier={paying} onClose={() => setPaying(null)} />}
    </Page>
  );
}
