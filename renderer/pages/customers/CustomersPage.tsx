/*
 * Shows the customer list with its filters, columns and paging, and opens the detail, editor and
 * group dialogs over it. The filter values are the shared state: they feed the list query, the
 * columns, the picks and the CSV export, so these follow the same view. The detail can be opened
 * by a click or by an id in the address, while the editor and the group manager depend on local
 * state alone. Rights decide which actions appear, and the customers who owe get a view of their
 * own with picking and bulk account actions.
 */
import { Download, Plus, Tags, Users } from 'lucide-react';
import { useState } from 'react';
import { useLocation, useNavigate, useParams } from 'react-router';
import type { CustomerListRow, CustomerRow } from '../../../main/services/customers/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { useCustomerT, useTradeTerm } from '../../core/tradeTerms.ts';
import { CatalogListManager } from '../../features/lists/index.ts';
import { Page } from '../../features/page/index.ts';
import {
  Actions,
  Button,
  List,
  useAddressFlag,
  useAttempt,
  usePages,
  usePicks,
  useSavedFile,
} from '../../kit/index.ts';
import { AccountActionButtons } from './AccountActionButtons.tsx';
import { CustomerDetail } from './CustomerDetail.tsx';
import { CustomerEditor } from './CustomerEditor.tsx';
import { listQuery, useCustomerColumns, useCustomerFilters } from './customerList.tsx';
import './customers.css';

/** Who the shop sells to, what they owe and the points they have. */
export default function CustomersPage() {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('customer.manage'));
  const mayExport = useApp((app) => app.can('reports.export'));
  const term = useTradeTerm('customer');
  const customerT = useCustomerT();
  const title = term ? t('customers.list.title_term', { term }) : t('customers.list.title');

  // Falls back to an empty list until the groups arrive. The filters, the columns and the editor
  // can then take it as it is, and the group filter and group column stay away while it is empty.
  const groups = useQuery('customerGroups.list').data ?? [];
  const filters = useCustomerFilters(groups);
  // Turns on picking, the hint at the end of the bar and the bulk account buttons. In the other
  // views the selection is falsy, so there is nothing to pick for.
  const owing = filters.values.withBalance;
  const customers = usePages('customers', 'customers.list', listQuery(filters.values));
  const columns = useCustomerColumns(customers.rows, { ...filters.values, hasGroups: groups.length > 0 });
  const picks = usePicks<CustomerListRow>(filters.values, { pageReplaces: true });
  const pickedIds = picks.picked.map(({ id }) => id);

  const [clickedId, setClickedId] = useState<number | null>(null);
  // Null means the editor is closed, 'new' opens it empty and a row opens it on that customer. The
  // render below turns 'new' into a null customer for the editor.
  const [edited, setEdited] = useState<CustomerRow | 'new' | null>(null);
  const [managingGroups, setManagingGroups] = useState(false);
  // The flag in the address goes through the same right as the New button, so a link alone doesn't
  // open the editor for somebody who may not manage customers.
  useAddressFlag('new', () => mayManage && setEdited('new'));

  // The search, the dashboard and notifications link to "/customers/7".
  const linkedId = Number(useParams().id) || null;
  const { search } = useLocation();
  const navigate = useNavigate();
  // An id in the address wins over a clicked row: on "/customers/7" customer 7 is shown even if
  // clickedId is 12. An id that is not a number becomes NaN and then null, as does 0, so the
  // clicked row counts again.
  const viewedId = linkedId ?? clickedId;
  // Both sources have to be cleared, or the detail would stay open from the other one. The address
  // changes only if it held an id, and its search part is kept because the filters live there.
  function closeDetail() {
    setClickedId(null);
    if (linkedId) void navigate(`/customers${search}`);
  }

  const exporting = useAttempt();
  const reportSaved = useSavedFile();
  const exportCsv = () =>
    exporting.attempt(
      async () => {
        // Sends the query built from the current filter values, by the same function as the list
        // on screen, so both ask for the same view in the same default order.
        const saved = await call('customers.exportCsv', listQuery(filters.values));
        const body = t('customers.list.exported_count', { count: saved.rows });
        reportSaved(saved, { title: t('customers.list.exported'), body });
      },
      { failed: t('customers.list.export_failed') },
    );

  return (
    <Page
      title={title}
      description={t('customers.list.description')}
      actions={
        <Actions
          items={[
            { label: t('customers.list.groups'), icon: Tags, onClick: () => setManagingGroups(true) },
            mayExport && {
              label: t('common.actions.export'),
              icon: Download,
              loading: exporting.busy,
              onClick: exportCsv,
            },
            mayManage && {
              label: customerT('customers.list.new'),
              icon: Plus,
              primary: true,
              onClick: () => setEdited('new'),
            },
          ]}
        />
      }
    >
      <List
        {...customers}
        label={title}
        filters={filters}
        columns={columns}
        onOpen={({ id }) => setClickedId(id)}
        barEnd={owing && <span className="muted">{t('customers.receivables.pick_hint')}</span>}
        selection={
          owing && {
            picks,
            actions: <AccountActionButtons ids={pickedIds} />,
            labels: {
              bar: t('customers.receivables.bulk_label'),
              all: t('customers.receivables.pick_all'),
              one: ({ name }) => t('customers.receivables.pick', { name }),
              count: t('customers.receivables.picked', { count: pickedIds.length }),
            },
          }
        }
        empty={{
          icon: Users,
          title: filters.active ? t('customers.list.no_matches') : customerT('customers.list.empty_title'),
          message: t(filters.active ? 'customers.list.no_matches_hint' : 'customers.list.empty_hint'),
          action: mayManage && (
            <Button variant="primary" icon={Plus} onClick={() => setEdited('new')}>
              {t('customers.list.add_one')}
            </Button>
          ),
        }}
      />
      {viewedId && (
        <CustomerDetail
          key={viewedId}
          id={viewedId}
          onClose={closeDetail}
          onEdit={(customer) => {
            // Closes the detail before the editor opens, so that the two don't lie over each
            // other. The customer passed in is kept in its own state and survives the change of
            // viewedId.
            closeDetail();
            setEdited(customer);
          }}
        />
      )}
      {edited && (
        <CustomerEditor
          customer={edited === 'new' ? null : edited}
          groups={groups}
          onClose={() => setEdited(null)}
        />
      )}
      {managingGroups && <CatalogListManager kind="group" onClose={() => setManagingGroups(false)} />}
    </Page>
  );
}
