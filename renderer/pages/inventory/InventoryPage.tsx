import { ArrowLeftRight, ClipboardList, History } from 'lucide-react';
import { useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { hasPage } from '../../core/pages.ts';
import { Page } from '../../features/page/index.ts';
import { useWarehouses } from '../../features/stock/index.ts';
import { Actions, Card, Tabs, useResetOnChange } from '../../kit/index.ts';
import { ALL_LEVELS, ALL_MOVEMENTS, type LevelFilter } from './filters.ts';
import { LevelsTab } from './LevelsTab.tsx';
import { MovementsTab } from './MovementsTab.tsx';
import './inventory.css';

/** What is in stock, and how it came and went. */
export default function InventoryPage() {
  const { t } = useT();
  const navigate = useNavigate();
  const can = useApp((app) => app.can);
  const severalPlaces = useApp((app) => app.settings?.inventory.warehouses === true);

  const places = useWarehouses() ?? [];

  // Other pages lead here for what runs low, or to adjust a product.
  const [params] = useSearchParams();
  const stock = params.get('filter') === 'low' && params.get('adjust') !== '1' ? 'low' : 'all';
  const [tab, setTab] = useState('levels');
  const [levels, setLevels] = useState<LevelFilter>({ ...ALL_LEVELS, stock });
  const [movements, setMovements] = useState(ALL_MOVEMENTS);
  useResetOnChange(params.toString(), () => {
    setTab('levels');
    setLevels({ ...levels, stock });
  });

  const tabs = (
    <Tabs
      active={tab}
      onChange={setTab}
      tabs={[
        { key: 'levels', label: t('inventory.page.tab.levels') },
        { key: 'movements', label: t('inventory.page.tab.movements') },
      ]}
    />
  );
  return (
    <Page
      title={t('inventory.page.title')}
      description={t('inventory.page.description')}
      actions={
        <Actions
          items={[
            hasPage('/inventory/history') && {
              label: t('inventory.page.stock_history'),
              icon: History,
              onClick: () => navigate('/inventory/history'),
            },
            severalPlaces &&
              can('inventory.transfer') &&
              hasPage('/inventory/transfers') && {
                label: t('inventory.page.transfers'),
                icon: ArrowLeftRight,
                onClick: () => navigate('/inventory/transfers'),
              },
            can('inventory.count') &&
              hasPage('/inventory/counts') && {
                label: t('inventory.page.stock_counts'),
                icon: ClipboardList,
                onClick: () => navigate('/inventory/counts'),
              },
          ]}
        />
      }
    >
      <Card padded={false}>
        {tab === 'levels' ? (
          <LevelsTab tabs={tabs} places={places} filter={levels} onFilter={setLevels} />
        ) : (
          <MovementsTab tabs={tabs} places={places} filter={movements} onFilter={setMovements} />
        )}
      </Card>
    </Page>
  );
}
