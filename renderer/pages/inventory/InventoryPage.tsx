/*
 * Frames the two stock lists as tabs of one page and links to the history, transfer and count
 * pages. The warehouses are loaded once here and handed to whichever tab is open, and only that
 * tab is mounted. Header actions that do not apply become false in the items list.
 */
import { ArrowLeftRight, ClipboardList, History } from 'lucide-react';
import { useNavigate } from 'react-router';
import { useApp, useSettings } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { Page } from '../../features/page/index.ts';
import { useWarehouses } from '../../features/stock/index.ts';
import { Actions, usePageTabs } from '../../kit/index.ts';
import { LevelsTab } from './LevelsTab.tsx';
import { MovementsTab } from './MovementsTab.tsx';

/** What is in stock, and how it came and went. */
export default function InventoryPage() {
  const { t } = useT();
  const navigate = useNavigate();
  // Takes the check itself rather than one answer, since two different permissions are asked for
  // below.
  const can = useApp((app) => app.can);
  // Transfers need this setting as well as the permission, while counting depends on its
  // permission alone.
  const usesWarehouses = useSettings().inventory.warehouses;
  const warehouses = useWarehouses();
  // The keys are compared with tabs.active at the bottom, so a key renamed in one place only would
  // leave its tab blank.
  const tabs = usePageTabs([
    { key: 'levels', label: t('inventory.page.tab.levels') },
    { key: 'movements', label: t('inventory.page.tab.movements') },
  ]);
  return (
    <Page
      title={t('inventory.page.title')}
      description={t('inventory.page.description')}
      tabs={tabs}
      actions={
        <Actions
          items={[
            {
              label: t('inventory.page.stock_history'),
              icon: History,
              onClick: () => navigate('/inventory/history'),
            },
            usesWarehouses &&
              can('inventory.transfer') && {
                label: t('inventory.page.transfers'),
                icon: ArrowLeftRight,
                onClick: () => navigate('/inventory/transfers'),
              },
            can('inventory.count') && {
              label: t('inventory.page.stock_counts'),
              icon: ClipboardList,
              onClick: () => navigate('/inventory/counts'),
            },
          ]}
        />
      }
    >
      {tabs.active === 'levels' && <LevelsTab warehouses={warehouses} />}
      {tabs.active === 'movements' && <MovementsTab warehouses={warehouses} />}
    </Page>
  );
}
