/*
 * Lists the transfers and opens one of two drawers over them: the editor for a new transfer or the
 * detail of the row that was clicked. The editor has two ways in, the button through local state
 * and the address through its `action` part, and closing it has to undo both. The detail is driven
 * by local state alone.
 */
import { ArrowLeftRight, Plus } from 'lucide-react';
import { useState } from 'react';
import { useNavigate, useParams } from 'react-router';
import { useT } from '../../../core/language.ts';
import { useCustomColumns } from '../../../features/customFields/index.ts';
import { Page } from '../../../features/page/index.ts';
import { Button, List, useAddress, usePages } from '../../../kit/index.ts';
import { TransferDetail } from './TransferDetail.tsx';
import { TransferEditor } from './TransferEditor.tsx';

/** Stock on its way between warehouses. ".../new?products=1,2" opens the editor with these products. */
export default function TransfersPage() {
  const { t } = useT();
  const navigate = useNavigate();
  const linkedNew = useParams().action === 'new';
  // Passed on as the raw text of the address; the editor splits it and drops what is no id.
  // Without the parameter the editor starts with no linked products.
  const products = useAddress().params.get('products') ?? '';
  const [creating, setCreating] = useState(false);
  // Null means that no detail is open. The id also decides which transfer the drawer reads.
  const [openId, setOpenId] = useState<number | null>(null);
  const transfers = usePages('transfers', 'inventory.transfers', {});
  const customColumns = useCustomColumns('stock_transfers', transfers.rows);

  // Clearing the flag alone would leave an editor opened by address on screen, because `linkedNew`
  // stays true until the address changes. Replacing the history entry keeps the back button from
  // returning to ".../new" and opening the editor again.
  function closeEditor() {
    setCreating(false);
    if (linkedNew) void navigate('/inventory/transfers', { replace: true });
  }

  // Made once and used twice, in the page's actions and in the empty list.
  const newButton = (
    <Button variant="primary" icon={Plus} onClick={() => setCreating(true)}>
      {t('inventory.transfers.new')}
    </Button>
  );
  return (
    <Page
      title={t('inventory.transfers.title')}
      description={t('inventory.transfers.description')}
      actions={newButton}
    >
      <List
        {...transfers}
        label={t('inventory.transfers.title')}
        onOpen={(row) => setOpenId(row.id)}
        columns={[
          { title: t('inventory.transfers.column.reference'), field: 'transfer_no', as: 'code' },
          { title: t('inventory.transfers.column.from'), field: 'from_warehouse_name' },
          { title: t('inventory.transfers.column.to'), field: 'to_warehouse_name' },
          { title: t('inventory.transfers.column.created'), field: 'created_at', as: 'dateTime' },
          { title: t('inventory.transfers.column.status'), field: 'status', as: 'status', phone: 'end' },
          ...customColumns,
          { title: t('common.record.updated'), field: 'updated_at', as: 'stamp', phone: 'hidden' },
        ]}
        empty={{
          icon: ArrowLeftRight,
          title: t('inventory.transfers.empty.title'),
          message: t('inventory.transfers.empty.message'),
          action: newButton,
        }}
      />
      {(creating || linkedNew) && <TransferEditor products={products} onClose={closeEditor} />}
      {openId !== null && <TransferDetail id={openId} onClose={() => setOpenId(null)} />}
    </Page>
  );
}
