/*
 * Shows a bar for the ticked products with their count, the actions of ProductActions, the outlet
 * dialog and a button to clear the ticks. The ticks belong to the parent; this bar only asks for
 * them to be cleared, which it does after a deletion, after an outlet change and on the button
 * itself.
 */
import { Store } from 'lucide-react';
import { useState } from 'react';
import type { ProductListRow } from '../../../main/services/catalogue/records.ts';
import { useT } from '../../core/language.ts';
import { Button, PickBar } from '../../kit/index.ts';
import { OutletsDialog } from './Outlets.tsx';
import { ProductActions } from './ProductActions.tsx';
import { useSellingOutlets } from './productData.ts';

type Props = { picked: readonly ProductListRow[]; onClear: () => void };

/** What can be done with the products that were ticked. */
export function BulkBar({ picked, onClear }: Props) {
  const { t } = useT();
  const outlets = useSellingOutlets();
  const [sharing, setSharing] = useState(false);
  // Has to stay below the hooks: React needs the same hooks on each render, and the number of
  // ticked products goes to zero and back while the bar stays mounted.
  if (picked.length === 0) return null;
  return (
    <PickBar aria-label={t('products.bulk_select.label')}>
      <strong>{t('products.bulk_select.count', { count: picked.length })}</strong>
      <ProductActions products={picked} onDeleted={onClear} />
      {outlets.length > 1 && (
        <Button size="sm" icon={Store} onClick={() => setSharing(true)}>
          {t('products.outlets.bulk_action')}
        </Button>
      )}
      <Button size="sm" variant="quiet" onClick={onClear}>
        {t('products.bulk_select.clear')}
      </Button>
      {sharing && (
        <OutletsDialog
          productIds={picked.map((product) => product.id)}
          outlets={outlets}
          onClose={() => setSharing(false)}
          onDone={onClear}
        />
      )}
    </PickBar>
  );
}
