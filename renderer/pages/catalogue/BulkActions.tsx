/*
 * Offers the actions for a selection of products: those of ProductActions and, where there are
 * several selling outlets, a dialog that changes where the products are sold. The rows are handed
 * in, and onDone tells the owner of the selection when a deletion or an outlet change has gone
 * through.
 */
import { Store } from 'lucide-react';
import { useState } from 'react';
import type { ProductListRow } from '../../../main/services/catalogue/records.ts';
import { useT } from '../../core/language.ts';
import { Button } from '../../kit/index.ts';
import { OutletsDialog } from './Outlets.tsx';
import { ProductActions } from './ProductActions.tsx';
import { useSellingOutlets } from './productData.ts';

type Props = { picked: readonly ProductListRow[]; onDone: () => void };

/** What can be done with the products that are selected. */
export function BulkActions({ picked, onDone }: Props) {
  const { t } = useT();
  // With fewer than two outlets there is nothing to choose between, so the button stays away.
  const outlets = useSellingOutlets();
  const [sharing, setSharing] = useState(false);
  return (
    <>
      <ProductActions products={picked} onDeleted={onDone} />
      {outlets.length > 1 && (
        <Button size="sm" icon={Store} onClick={() => setSharing(true)}>
          {t('products.outlets.bulk_action')}
        </Button>
      )}

      {sharing && (
        <OutletsDialog
          productIds={picked.map((product) => product.id)}
          outlets={outlets}
          onClose={() => setSharing(false)}
          onDone={onDone}
        />
      )}
    </>
  );
}
