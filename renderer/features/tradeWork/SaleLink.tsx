import { Link } from 'react-router';
import { useT } from '../../core/language.ts';
import { useRecordLinks } from '../../core/recordLinks.tsx';

/** To the sale that paid for the work. Nothing before it is paid, and for people who may not see that sale. */
export function SaleLink({ saleId }: { saleId: number | null }) {
  const { t } = useT();
  const to = useRecordLinks('sales', [saleId])(saleId);
  return to && <Link to={to}>{t('trades.gym.view_sale')}</Link>;
}
