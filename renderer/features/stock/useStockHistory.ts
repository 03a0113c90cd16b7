import { useNavigate } from 'react-router';

import { useApp } from '../../core/app.ts';

/** Opens the stock history of a product that is counted; none where the person may not see it. */
export function useStockHistory(): ((product: { id: number }) => void) | null {
  const navigate = useNavigate();
  const visible = useApp((app) => app.moduleOn('inventory') && app.can('inventory.view'));
  if (!visible) return null;
  return (product) => navigate(`/inventory/history?product=${product.id}`);
}
