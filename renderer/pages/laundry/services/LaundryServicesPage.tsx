/*
 * Puts together the page for laundry services, garment types, prices and fees. It loads three
 * lists of data once and hands them down: the cards get whole queries, the price grid just the
 * rows on offer, and the fees their settings when loaded.
 */
import { useApp } from '../../../core/app.ts';
import { useT } from '../../../core/language.ts';
import { useQuery } from '../../../core/queries.ts';
import { Page } from '../../../features/page/index.ts';
import { Columns, Loaded, Notice, Stack } from '../../../kit/index.ts';
import { GarmentsCard } from './GarmentsCard.tsx';
import { LaundryFees } from './LaundryFees.tsx';
import { PriceGrid } from './PriceGrid.tsx';
import { ServicesCard } from './ServicesCard.tsx';

export default function LaundryServicesPage() {
  const { t } = useT();
  // A missing list counts as empty, so the notice needs at least two branches.
  const hasBranches = useApp(({ branches = [] }) => branches.length > 1);
  // Asks for inactive rows as well, so that they can be found here and offered again.
  const services = useQuery('laundry.services', { activeOnly: false });
  const garments = useQuery('laundry.garments', { activeOnly: false });
  const settings = useQuery('laundry.settings');
  // Gives an empty list while the data is still null, so the grid can be drawn before the queries
  // answer.
  const offered = <Item extends { is_active: number }>(items: Item[] | null) =>
    items?.filter((item) => item.is_active) ?? [];
  // The fees wait for the settings because their form takes its starting values from them.
  return (
    <Page title={t('trades.services.title')} description={t('trades.services.description')}>
      <Stack>
        {hasBranches && <Notice tone="info">{t('trades.services.other_branches')}</Notice>}
        <Columns least={420} className="laundry-cards">
          <ServicesCard query={services} />
          <GarmentsCard query={garments} />
        </Columns>
        <PriceGrid services={offered(services.data)} garments={offered(garments.data)} />
        <Loaded query={settings} waiting={null}>
          {(stored) => <LaundryFees settings={stored} />}
        </Loaded>
      </Stack>
    </Page>
  );
}
