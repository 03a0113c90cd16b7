/*
 * Lists stock issues under tabs and filters, and opens the editor and the detail view on top of
 * the list. If issuing is switched off in the settings, an explanation takes the place of all
 * this. The active tab and the filter values together form the query for the rows. Which issue is
 * open is held in the address and not in state, so a click on a row, a link and a freshly sent
 * issue all reach the detail view the same way. The editor opens from a button or from its own
 * address, and closing it has to undo whichever of the two applied.
 */
import { PackageOpen, Plus, Settings } from 'lucide-react';
import { useState } from 'react';
import { useNavigate, useParams } from 'react-router';
import { useApp, useSettings } from '../../../core/app.ts';
import { number } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { useCustomColumns } from '../../../features/customFields/index.ts';
import { Page } from '../../../features/page/index.ts';
import { useWarehouses } from '../../../features/stock/index.ts';
import {
  Button,
  Card,
  EmptyState,
  filter,
  List,
  Row,
  Tag,
  useAddress,
  useFilters,
  usePages,
  usePageTabs,
} from '../../../kit/index.ts';
import { IssueDetail } from './IssueDetail.tsx';
import { IssueEditor } from './IssueEditor.tsx';
import { IssueStatus, purposeOptions } from './labels.tsx';

/** Stock asked for from the store. "?id=7" opens an issue, and ".../new" the editor. */
export default function StockIssues() {
  // Settings without a stock_issuing entry count as switched off. The list is a component of its
  // own, so its queries do not run while the feature is off.
  const issuing = useSettings().stock_issuing;
  return issuing?.enabled ? <IssueList departments={issuing.departments} /> : <SwitchedOff />;
}

/**
 * The explanation is for everybody who comes here, but the way to the settings is offered only to
 * those who may manage them.
 */
function SwitchedOff() {
  const { t } = useT();
  const navigate = useNavigate();
  const maySwitch = useApp((app) => app.can('settings.manage'));
  return (
    <Page title={t('inventory.issues.title')} description={t('inventory.issues.off.description')}>
      <Card>
        <EmptyState
          icon={PackageOpen}
          title={t('inventory.issues.off.title')}
          message={t('inventory.issues.off.message')}
          action={
            maySwitch && (
              <Button icon={Settings} onClick={() => navigate('/settings/branches')}>
                {t('inventory.issues.off.open_settings')}
              </Button>
            )
          }
        />
      </Card>
    </Page>
  );
}

function IssueList({ departments }: { departments: readonly string[] }) {
  const { t } = useT();
  const navigate = useNavigate();
  const address = useAddress();
  // True when the editor was reached through its address. In that case the address keeps it open,
  // whatever the creating state says.
  const linkedNew = useParams().action === 'new';
  const mayRequest = useApp((app) => app.can('inventory.issue.request'));
  const [creating, setCreating] = useState(false);
  // A missing id becomes 0 and text such as "abc" becomes NaN. Both fail the openId > 0 test
  // further down, so no detail view opens.
  const openId = Number(address.params.get('id'));
  const openDetail = (id: number | null) => address.set({ id: id === null ? null : String(id) });

  const warehouses = useWarehouses();
  // Undefined until the query has answered; the tabs are then drawn without counts.
  const counts = useQuery('stockIssues.counts').data;
  // Apart from "all", the keys are sent to the list query as its status, so they cannot be renamed
  // here alone. The "issued" tab takes its count from in_transit.
  const tabs = usePageTabs([
    { key: 'open', label: t('inventory.issues.tab.open') },
    { key: 'to_approve', label: t('inventory.issues.tab.to_approve'), count: counts?.to_approve },
    { key: 'to_issue', label: t('inventory.issues.tab.to_issue'), count: counts?.to_issue },
    { key: 'issued', label: t('inventory.issues.tab.in_transit'), count: counts?.in_transit },
    { key: 'done', label: t('inventory.issues.tab.done') },
    { key: 'all', label: t('inventory.issues.tab.all') },
  ]);
  // The names of these filters become parameters of the list query, because their values are
  // spread into it below. A renamed filter would no longer reach the query under the name it had.
  // Departments have no id here: the name is both the label and the value that is sent.
  const filters = useFilters({
    search: filter.search({ placeholder: t('inventory.issues.search') }),
    purpose: filter.select({
      label: t('inventory.issues.filter.purpose'),
      all: t('inventory.issues.filter.any_purpose'),
      options: purposeOptions(),
    }),
    warehouseId: filter.record({
      label: t('inventory.issues.filter.warehouse'),
      all: t('inventory.issues.filter.any_warehouse'),
      records: warehouses,
      name: (place) => place.name,
    }),
    department: filter.select({
      label: t('inventory.issues.filter.department'),
      all: t('inventory.issues.filter.any_department'),
      options: departments.map((name) => ({ value: name, label: name })),
    }),
    ...filter.period({}, { from: t('inventory.issues.filter.from'), to: t('inventory.issues.filter.to') }),
  });
  // The status comes after the spread, so the tab wins over a filter value of the same name. On
  // the "all" tab it is undefined, which leaves the status open.
  const issues = usePages('stock-issues', 'stockIssues.list', {
    ...filters.values,
    status: tabs.active === 'all' ? undefined : tabs.active,
  });
  const customColumns = useCustomColumns('stock_issues', issues.rows);

  /** Opens the issue that was sent, if any. */
  function closeEditor(sentId?: number) {
    // Clearing the state is not enough when the editor came from its address, so that case also
    // navigates away: with 7 as the sent id to "/inventory/issues?id=7", without one to the plain
    // list. Replacing the history entry keeps the Back button from opening the editor again. An
    // editor opened by the button only needs the id set, and nothing at all if it was closed
    // without sending.
    setCreating(false);
    if (linkedNew) void navigate(`/inventory/issues${sentId ? `?id=${sentId}` : ''}`, { replace: true });
    else if (sentId) openDetail(sentId);
  }

  // False without the permission to request. The same element serves the page header and the empty
  // list.
  const newButton = mayRequest && (
    <Button variant="primary" icon={Plus} onClick={() => setCreating(true)}>
      {t('inventory.issues.new')}
    </Button>
  );
  // The key on the detail view makes React build it anew for each id, so what was being entered
  // for one issue cannot carry over to the next.
  return (
    <Page
      title={t('inventory.issues.title')}
      description={t('inventory.issues.description')}
      tabs={tabs}
      actions={newButton}
    >
      <List
        {...issues}
        label={t('inventory.issues.title')}
        filters={filters}
        onOpen={(row) => openDetail(row.id)}
        columns={[
          { title: t('inventory.issues.col.voucher'), field: 'issue_no', as: 'code' },
          {
            title: t('inventory.issues.col.for'),
            field: 'purpose',
            cell: (row) => t(`inventory.issues.purpose.${row.purpose}`),
          },
          { title: t('inventory.issues.col.from'), field: 'from_warehouse_name' },
          {
            title: t('inventory.issues.col.to'),
            field: 'destination',
            // The shortage is flagged beside the destination, so goods that did not fully arrive
            // stand out without opening the issue.
            cell: (row) => (
              <Row gap="xs">
                {row.destination}
                {row.shortfall > 0 && (
                  <Tag tone="warn">{t('inventory.issues.short', { quantity: number(row.shortfall, 6) })}</Tag>
                )}
              </Row>
            ),
          },
          { title: t('inventory.issues.col.items'), field: 'item_count', as: 'number' },
          {
            title: t('inventory.issues.col.asked'),
            field: 'created_at',
            as: 'dateTime',
            sub: (row) => row.requested_by_name,
          },
          {
            title: t('inventory.issues.col.status'),
            field: 'status',
            phone: 'end',
            cell: (row) => <IssueStatus status={row.status} />,
          },
          ...customColumns,
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp', phone: 'hidden' },
        ]}
        empty={{
          icon: PackageOpen,
          title: t('inventory.issues.empty.title'),
          message: t('inventory.issues.empty.message'),
          action: newButton,
        }}
      />
      {(creating || linkedNew) && (
        <IssueEditor warehouses={warehouses} departments={departments} onClose={closeEditor} />
      )}
      {openId > 0 && <IssueDetail key={openId} id={openId} onClose={() => openDetail(null)} />}
    </Page>
  );
}
