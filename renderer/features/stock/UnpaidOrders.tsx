import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Notice } from '../../kit/index.ts';

/** Tells whoever starts a count that food is out of the kitchen which is still in stock. */
export function UnpaidOrders() {
  const { t } = useT();
  const takesOrders = useApp(({ moduleOn, can }) => moduleOn('restaurant') && can('restaurant.use'));
  const unpaid = useQuery('restaurant.orders', { open: true, pageSize: 1 }, { enabled: takesOrders }).data;
  return unpaid?.total ? <Notice tone="warn">{t('inventory.counts.start_modal.unpaid')}</Notice> : null;
}
