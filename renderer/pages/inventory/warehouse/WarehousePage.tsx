/*
 * Lets the user pick a warehouse from a card of buttons and shows one of three sections for it,
 * chosen by the active page tab. The list comes from useWarehouses and the click is kept in local
 * state; the id worked out from the two is all that a section receives. While the list is loading
 * a skeleton takes the section's place, and an empty list gives the empty state.
 */
import { Warehouse } from 'lucide-react';
import { useState } from 'react';
import { useT } from '../../../core/language.ts';
import { Page } from '../../../features/page/index.ts';
import { useWarehouses } from '../../../features/stock/index.ts';
import { Badge, Card, CardHeader, EmptyState, TableSkeleton, usePageTabs } from '../../../kit/index.ts';
import { BinLocations } from './BinLocations.tsx';
import { PickingDesk } from './PickingDesk.tsx';
import { PutAwayDesk } from './PutAwayDesk.tsx';
import './warehouse.css';

/**
 * The keys must match those given to usePageTabs below, because the active tab's key is used to
 * look up the component here.
 */
const SECTIONS = { putaway: PutAwayDesk, picking: PickingDesk, bins: BinLocations };

/** The floor desk of a warehouse: what waits to be put away, the pick lists and the bins. */
export default function WarehousePage() {
  const { t } = useT();
  const warehouses = useWarehouses();
  const [chosenId, choose] = useState<number>();
  // Worked out on each render, so no effect has to fill it in once the list arrives. With
  // warehouses 3 and 5, it is 3 until 5 is clicked. It is undefined while the list loads or when
  // it is empty.
  const warehouseId = chosenId ?? warehouses?.[0]?.id;
  const tabs = usePageTabs([
    { key: 'putaway', label: t('inventory.warehouse.tab.putaway') },
    { key: 'picking', label: t('inventory.warehouse.tab.picking') },
    { key: 'bins', label: t('inventory.warehouse.tab.bins') },
  ]);
  // The section is keyed by warehouse id, so choosing another warehouse mounts it afresh and drops
  // the state held for the previous one.
  const Section = SECTIONS[tabs.active];
  return (
    <Page
      title={t('inventory.warehouse.title')}
      description={t('inventory.warehouse.description')}
      tabs={tabs}
    >
      <div className="warehouse-desk">
        <Card padded={false}>
          <CardHeader title={t('inventory.warehouse.list_title')} />
          {warehouses?.map(({ id, name, code, is_default }) => (
            <button
              key={id}
              type="button"
              className="warehouse-choice"
              aria-pressed={id === warehouseId}
              onClick={() => choose(id)}
            >
              <span>
                {name}
                <small>{code}</small>
              </span>
              {is_default === 1 && <Badge tone="info">{t('inventory.warehouse.default')}</Badge>}
            </button>
          ))}
        </Card>
        {warehouseId ? (
          <Section key={warehouseId} warehouseId={warehouseId} />
        ) : (
          <Card>
            {warehouses ? (
              <EmptyState
                icon={Warehouse}
                title={t('inventory.warehouse.choose.title')}
                message={t('inventory.warehouse.choose.message')}
              />
            ) : (
              <TableSkeleton />
            )}
          </Card>
        )}
      </div>
    </Page>
  );
}
