/*
 * Holds the materials tabs together with the two overlays that lie above them, the editor and the
 * drawer. The page owns which material is open, and both the register and the editor report an id
 * to it, so a newly added material opens straight away.
 */
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { useApp } from '../../core/app.ts';
import { useMakingT } from '../../features/making/index.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, usePageTabs } from '../../kit/index.ts';
import { ClientFabrics } from './ClientFabrics.tsx';
import { Costs, useComparedCosts } from './Costs.tsx';
import { MaterialDrawer } from './MaterialDrawer.tsx';
import { MaterialEditor } from './MaterialEditor.tsx';
import { Register } from './Register.tsx';

export default function MaterialsPage() {
  const { t } = useMakingT();
  const maySeeOrders = useApp((app) => app.moduleOn('atelier') && app.can('atelier.use'));
  const compared = useComparedCosts();
  const mayManage = useApp((app) => app.can('production.manage'));
  // An entry that comes out false stands for a tab this person does not get. The register is there
  // for everyone who reaches the page, and costs need at least one kind to compare.
  const tabs = usePageTabs([
    { key: 'register', label: t('fashion.materials.register') },
    maySeeOrders && { key: 'client', label: t('fashion.materials.clients_fabric') },
    compared.length > 0 && { key: 'costs', label: t('fashion.materials.estimated_actual') },
  ]);
  const [adding, setAdding] = useState(false);
  // Null means closed. The drawer is rendered on a truthy id, so it relies on ids never being 0.
  const [openId, setOpenId] = useState<number | null>(null);
  const add = {
    label: t('fashion.materials.new'),
    icon: Plus,
    primary: true,
    onClick: () => setAdding(true),
  };
  return (
    <Page
      title={t('fashion.atelier.materials')}
      description={t('fashion.materials.description')}
      tabs={tabs}
      actions={<Actions items={[mayManage && tabs.active === 'register' && add]} />}
    >
      {tabs.active === 'register' && <Register onOpen={setOpenId} />}
      {tabs.active === 'client' && <ClientFabrics />}
      {tabs.active === 'costs' && <Costs />}
      {adding && <MaterialEditor onAdded={setOpenId} onClose={() => setAdding(false)} />}
      {openId && <MaterialDrawer id={openId} onClose={() => setOpenId(null)} />}
    </Page>
  );
}
