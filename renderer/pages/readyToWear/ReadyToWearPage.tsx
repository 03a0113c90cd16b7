/*
 * Puts the ready-to-wear tabs on one page and shows the active one. The header's button for a new
 * record belongs to the active tab: pressing it notes that tab in addingIn, and the tab itself
 * opens its form from the adding flag and clears it through onCloseAdding.
 */
import { Plus, Truck } from 'lucide-react';
import { useState } from 'react';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { useApp } from '../../core/app.ts';
import { useMakingT } from '../../features/making/index.ts';
import { Page } from '../../features/page/index.ts';
import { Actions, usePageTabs } from '../../kit/index.ts';
import { Collections } from './Collections.tsx';
import { Consignments } from './Consignments.tsx';
import { Lookbook } from './Lookbook.tsx';
import { Preorders } from './Preorders.tsx';

/** The tabs whose new record is started from the page's header. Two of these are for a customer, whom one must find. */
const ADD_ACTIONS = {
  collections: { permissions: ['product.edit'], label: 'fashion.rtw.new_collection', icon: Plus },
  preorders: {
    permissions: ['sale.create', 'customer.view', 'product.view'],
    label: 'fashion.rtw.new_preorder',
    icon: Plus,
  },
  consignment: {
    permissions: ['inventory.adjust', 'customer.view'],
    label: 'fashion.rtw.send_stock',
    icon: Truck,
  },
} as const;

export default function ReadyToWearPage() {
  const { t } = useMakingT();
  const can = useApp((app) => app.can);
  // One missing permission is enough to hide the button.
  const mayAll = (codes: readonly PermissionCode[]) => codes.every((code) => can(code));
  const preorders = { key: 'preorders', label: t('fashion.rtw.preorders') } as const;
  // Without product.view the pre-orders are the one tab left, even for somebody who lacks
  // sale.view. Their button for a new one stays hidden, as it asks for product.view too.
  const tabs = usePageTabs(
    can('product.view')
      ? [
          { key: 'collections', label: t('fashion.rtw.title') },
          can('sale.view') && preorders,
          { key: 'consignment', label: t('fashion.rtw.consignment') },
          { key: 'lookbook', label: t('fashion.rtw.lookbook') },
        ]
      : [preorders],
  );
  const { active } = tabs;
  // Holds the tab's key instead of a yes or no, so a form started in one tab doesn't open in
  // another after switching.
  const [addingIn, setAddingIn] = useState<typeof active | null>(null);
  // The lookbook has its add form on the tab itself, hence no entry in ADD_ACTIONS and no button
  // here.
  const add = active !== 'lookbook' && ADD_ACTIONS[active];
  const adding = { adding: addingIn === active, onCloseAdding: () => setAddingIn(null) };

  return (
    <Page
      title={t('fashion.rtw.title')}
      description={t('fashion.rtw.description')}
      tabs={tabs}
      actions={
        <Actions
          items={[
            add &&
              mayAll(add.permissions) && {
                label: t(add.label),
                icon: add.icon,
                primary: true,
                onClick: () => setAddingIn(active),
              },
          ]}
        />
      }
    >
      {active === 'collections' && <Collections {...adding} />}
      {active === 'preorders' && <Preorders {...adding} />}
      {active === 'consignment' && <Consignments {...adding} />}
      {active === 'lookbook' && <Lookbook />}
    </Page>
  );
}
