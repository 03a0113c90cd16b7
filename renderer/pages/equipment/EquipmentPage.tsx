/*
 * Shows the equipment section as tabs and owns the two things that open over them, the dialog that
 * adds an asset and the drawer of one asset. Both hang on local state rather than on a tab, so
 * changing tabs does not close them. A row in the machines list hands its id up through setOpenId,
 * and the add dialog is given the same setter, so an id from either opens the drawer. The
 * permission to manage decides whether the costs tab and the add button are offered.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, usePageTabs } from '../../kit/index.ts';
import { AddAssetDialog } from './AddAssetDialog.tsx';
import { AssetDrawer } from './AssetDrawer.tsx';
import { FuelLog } from './FuelLog.tsx';
import { Costs, Due, Incidents, Machines } from './lists.tsx';

export default function EquipmentPage() {
  const { t } = useT();
  const mayManage = useApp((app) => app.can('equipment.manage'));
  const tabs = usePageTabs([
    { key: 'machines', label: t('fashion.equipment.machines') },
    { key: 'due', label: t('fashion.equipment.services_due') },
    { key: 'fuel', label: t('fashion.equipment.generator_fuel') },
    { key: 'incidents', label: t('fashion.equipment.lost_damaged') },
    mayManage && { key: 'costs', label: t('fashion.equipment.running_costs') },
  ]);
  const [adding, setAdding] = useState(false);
  // Null means that no drawer is open. One id is held at a time, so opening another asset replaces
  // the first.
  const [openId, setOpenId] = useState<number | null>(null);
  const add = {
    label: t('fashion.equipment.add'),
    icon: Plus,
    primary: true,
    onClick: () => setAdding(true),
  };

  return (
    <Page
      title={t('fashion.equipment.title')}
      description={t('fashion.equipment.description')}
      tabs={tabs}
      actions={<Actions items={[mayManage && tabs.active === 'machines' && add]} />}
    >
      {tabs.active === 'machines' && <Machines onOpen={setOpenId} />}
      {tabs.active === 'due' && <Due />}
      {tabs.active === 'fuel' && <FuelLog />}
      {tabs.active === 'incidents' && <Incidents />}
      {tabs.active === 'costs' && <Costs />}
      {adding && <AddAssetDialog onAdded={setOpenId} onClose={() => setAdding(false)} />}
      {openId && <AssetDrawer id={openId} onClose={() => setOpenId(null)} />}
    </Page>
  );
}
