import { useNavigate } from 'react-router';

import { useApp } from '../../core/app.ts';
import { hasPage } from '../../core/pages.ts';

/** Opens the stock history of a product that is counted; none where the person has no such page. */
export function useStockHistory(): ((product: { id: number }) => void) | null {
  const navigate = useNavigate();
  const visible = useApp((app) => app.moduleOn('inventory') && app.can('inventory.view'));
  if (!visible || !hasPage('/inventory/history')) return null;
  return (product) => navigate(`/inventory/history?product=${product.id}`);
}
