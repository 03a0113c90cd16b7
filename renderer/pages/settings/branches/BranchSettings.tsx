/*
 * Shows the branches, the warehouses and two cards of stock settings. The branch query runs once
 * at the top: the first card lists its rows, and the second passes them to the warehouse dialog as
 * choices. Each list card keeps an edited value that is empty, 'new' or a row, and this decides
 * whether its dialog opens blank, filled or not at all. Both lists begin with the same name and
 * code columns.
 */
import { Plus, Store, Warehouse } from 'lucide-react';

import type { WarehouseRow } from '../../../../main/services/inventory/records.ts';
import type { BranchRow } from '../../../../main/services/users/records.ts';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { type Query, useQuery } from '../../../core/queries.ts';
import { useCustomColumns } from '../../../features/customFields/index.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import { Badge, Button, List, type ListColumn, Row, useEditedRow } from '../../../kit/index.ts';
import { BranchDialog } from './BranchDialog.tsx';
import { StockIssuingCard, WarehousesSwitchCard } from './StockCards.tsx';
import { purposeOf, WarehouseDialog } from './WarehouseDialog.tsx';

/** The sites of the business, the places that hold its stock, and how stock moves between them. */
export default function BranchSettings() {
  // Until the rows arrive, the warehouses card works with an empty list of branches.
  const branches = useQuery('branches.list');
  return (
    <>
      <BranchesCard branches={branches} />
      <WarehousesCard branches={branches.data ?? []} />
      <WarehousesSwitchCard />
      <StockIssuingCard />
    </>
  );
}

/**
 * The multi_branch module governs adding: when it is off, a note takes the button's place. Rows
 * already there can still be opened and edited.
 */
function BranchesCard({ branches }: { branches: Query<BranchRow[]> }) {
  const { t } = useT();
  const multiBranch = useApp((app) => app.moduleOn('multi_branch'));
  const placeColumns = usePlaceColumns();
  // 'new' has to be told apart from a row when the dialog is rendered, because the dialog takes a
  // missing branch as the sign to create one.
  const [edited, setEdited] = useEditedRow<BranchRow, 'new'>(branches.data);
  return (
    <SettingsCard
      title={t('settings.branches.title')}
      description={t('settings.branches.description')}
      footer={
        multiBranch ? (
          <Button type="button" icon={Plus} onClick={() => setEdited('new')}>
            {t('settings.branches.add')}
          </Button>
        ) : (
          <p className="settings-note settings-aside">{t('settings.branches.multi_branch_off')}</p>
        )
      }
    >
      <List
        label={t('settings.branches.title')}
        query={branches}
        rows={branches.data}
        onOpen={(branch) => setEdited(branch)}
        empty={{ icon: Store, title: t('settings.branches.title') }}
        columns={[
          ...placeColumns,
          {
            title: t('settings.branches.field.phone'),
            field: 'phone',
            // Isolating the number as left-to-right keeps a leading plus and the digit groups in
            // order inside right-to-left text. An empty phone shows a dash.
            cell: ({ phone }) => <bdi dir="ltr">{phone || '—'}</bdi>,
          },
        ]}
      />
      {edited && (
        <BranchDialog
          branch={edited === 'new' ? undefined : edited}
          branches={branches.data ?? []}
          onClose={() => setEdited(null)}
        />
      )}
    </SettingsCard>
  );
}

function WarehousesCard({ branches }: { branches: readonly BranchRow[] }) {
  const { t } = useT();
  // Without inventory.view the query is disabled and the list left out, while the add button
  // stays. The dialog then gets an empty array of warehouses.
  const mayList = useApp((app) => app.can('inventory.view'));
  const warehouses = useQuery('inventory.warehouses', undefined, { enabled: mayList });
  // These columns follow the built-in ones in the list.
  const custom = useCustomColumns('warehouses', warehouses.data);
  const placeColumns = usePlaceColumns();
  const [edited, setEdited] = useEditedRow<WarehouseRow, 'new'>(warehouses.data);

  // A purpose that purposeOf does not recognise shows as a dash. An empty one is labelled as a
  // store, since purposeOf fills that in.
  function purposeLabel(warehouse: WarehouseRow) {
    const purpose = purposeOf(warehouse);
    return purpose ? t(`settings.branches.warehouses.purpose.${purpose}.label`) : '—';
  }

  return (
    <SettingsCard
      title={t('settings.branches.warehouses.title')}
      description={t('settings.branches.warehouses.description')}
      footer={
        <Button type="button" icon={Plus} onClick={() => setEdited('new')}>
          {t('settings.branches.warehouses.add')}
        </Button>
      }
    >
      {mayList && (
        <List
          label={t('settings.branches.warehouses.title')}
          query={warehouses}
          rows={warehouses.data}
          onOpen={(warehouse) => setEdited(warehouse)}
          empty={{ icon: Warehouse, title: t('settings.branches.warehouses.title') }}
          columns={[
            ...placeColumns,
            { title: t('settings.branches.warehouses.field.branch'), field: 'branch_name' },
            { title: t('settings.branches.warehouses.field.purpose'), cell: purposeLabel, phone: 'bare' },
            ...custom,
          ]}
        />
      )}
      {edited && (
        <WarehouseDialog
          warehouse={edited === 'new' ? undefined : edited}
          branches={branches}
          warehouses={warehouses.data ?? []}
          onClose={() => setEdited(null)}
        />
      )}
    </SettingsCard>
  );
}

/**
 * Typed for both kinds of row so that either list can spread the result before its own columns. It
 * is a hook because the titles come from the current language.
 */
function usePlaceColumns(): ListColumn<BranchRow | WarehouseRow>[] {
  const { t } = useT();
  return [
    {
      title: t('settings.branches.column.name'),
      field: 'name',
      // React prints a numeric 0 left of &&, so is_default is made a boolean first. The negation
      // of is_active already yields one.
      cell: ({ name, is_default, is_active }) => (
        <Row gap="xs">
          {name}
          {Boolean(is_default) && <Badge tone="info">{t('settings.branches.badge.default')}</Badge>}
          {!is_active && <Badge>{t('settings.printers.badge.not_in_use')}</Badge>}
        </Row>
      ),
    },
    { title: t('settings.branches.column.code'), field: 'code', as: 'code', phone: 'bare' },
  ];
}
