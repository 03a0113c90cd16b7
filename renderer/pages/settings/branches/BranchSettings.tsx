import { Plus } from 'lucide-react';
import { useState } from 'react';

import type { WarehouseRow } from '../../../../main/services/inventory/records.ts';
import type { BranchRow } from '../../../../main/services/users/records.ts';
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { type Query, useQuery } from '../../../core/queries.ts';
import { useCustomColumns } from '../../../features/customFields/index.ts';
import { SettingsCard } from '../../../features/settings/index.ts';
import { Badge, Button, Loaded, openRow, Row, Table, TableSkeleton } from '../../../kit/index.ts';
import { BranchDialog } from './BranchDialog.tsx';
import { StockIssuingCard, WarehousesSwitchCard } from './StockCards.tsx';
import { purposeOf, WarehouseDialog } from './WarehouseDialog.tsx';

/** The sites of the business, the places that hold its stock, and how stock moves between them. */
export default function BranchSettings() {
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

function BranchesCard({ branches }: { branches: Query<BranchRow[]> }) {
  const { t } = useT();
  const multiBranch = useApp((app) => app.moduleOn('multi_branch'));
  const [edited, setEdited] = useState<{ branch?: BranchRow }>();
  return (
    <SettingsCard
      flush
      title={t('settings.branches.title')}
      description={t('settings.branches.description')}
      footer={
        multiBranch ? (
          <Button type="button" icon={Plus} onClick={() => setEdited({})}>
            {t('settings.branches.add')}
          </Button>
        ) : (
          <p className="settings-note settings-aside">{t('settings.branches.multi_branch_off')}</p>
        )
      }
    >
      <Loaded query={branches} waiting={<TableSkeleton rows={2} cols={3} />}>
        {(rows) => (
          <Table aria-label={t('settings.branches.title')}>
            <Headings titles={[t('settings.branches.field.phone')]} />
            <tbody>
              {rows.map((branch) => (
                <tr key={branch.id} {...openRow(() => setEdited({ branch }))}>
                  <NameCells place={branch} />
                  <td>
                    <bdi dir="ltr">{branch.phone || '—'}</bdi>
                  </td>
                </tr>
              ))}
            </tbody>
          </Table>
        )}
      </Loaded>
      {edited && <BranchDialog branch={edited.branch} onClose={() => setEdited(undefined)} />}
    </SettingsCard>
  );
}

function WarehousesCard({ branches }: { branches: readonly BranchRow[] }) {
  const { t } = useT();
  const mayList = useApp((app) => app.can('inventory.view'));
  const warehouses = useQuery('inventory.warehouses', undefined, { enabled: mayList });
  const custom = useCustomColumns('warehouses', warehouses.data);
  const [edited, setEdited] = useState<{ warehouse?: WarehouseRow }>();

  function row(warehouse: WarehouseRow) {
    const purpose = purposeOf(warehouse);
    return (
      <tr key={warehouse.id} {...openRow(() => setEdited({ warehouse }))}>
        <NameCells place={warehouse} />
        <td>{warehouse.branch_name ?? '—'}</td>
        <td>{purpose ? t(`settings.branches.warehouses.purpose.${purpose}.label`) : '—'}</td>
        {custom.map(({ title, cell }) => (
          <td key={title}>{cell?.(warehouse)}</td>
        ))}
      </tr>
    );
  }

  const titles = [
    t('settings.branches.warehouses.field.branch'),
    t('settings.branches.warehouses.field.purpose'),
    ...custom.map(({ title }) => title),
  ];
  return (
    <SettingsCard
      flush
      title={t('settings.branches.warehouses.title')}
      description={t('settings.branches.warehouses.description')}
      footer={
        <Button type="button" icon={Plus} onClick={() => setEdited({})}>
          {t('settings.branches.warehouses.add')}
        </Button>
      }
    >
      {mayList && (
        <Loaded query={warehouses} waiting={<TableSkeleton rows={2} cols={4} />}>
          {(rows) => (
            <Table aria-label={t('settings.branches.warehouses.title')}>
              <Headings titles={titles} />
              <tbody>{rows.map(row)}</tbody>
            </Table>
          )}
        </Loaded>
      )}
      {edited && (
        <WarehouseDialog
          warehouse={edited.warehouse}
          branches={branches}
          onClose={() => setEdited(undefined)}
        />
      )}
    </SettingsCard>
  );
}

/** Name and code, then these. */
function Headings({ titles }: { titles: readonly string[] }) {
  const { t } = useT();
  return (
    <thead>
      <tr>
        {[t('settings.branches.column.name'), t('settings.branches.column.code'), ...titles].map(
          (title, index) => (
            <th key={index}>{title}</th>
          ),
        )}
      </tr>
    </thead>
  );
}

function NameCells({ place }: { place: BranchRow | WarehouseRow }) {
  const { t } = useT();
  return (
    <>
      <td>
        <Row>
          <strong>{place.name}</strong>
          {Boolean(place.is_default) && <Badge tone="info">{t('settings.branches.badge.default')}</Badge>}
        </Row>
      </td>
      <td className="muted">{place.code}</td>
    </>
  );
}
