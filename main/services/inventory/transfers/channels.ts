/*
 * Binds the stock transfer channels to their services, enters transfers as an approval area and
 * limits four of the channels to a person's own records. The write channels change the transfer
 * first and then answer with a fresh getTransfer, so the caller sees what was stored.
 */
import { serve } from '../../../ipc/registry.ts';
import { registerArea } from '../../approvals/areas.ts';
import { ownRecordsOnly } from '../../users/visibility.ts';
import { receiveTransfer, requestDispatch, transferArea } from './shipping.ts';
import { getTransfer, listTransfers, saveTransfer } from './transfers.ts';

export function registerTransferHandlers(): void {
  const view = { permission: 'inventory.view', module: 'inventory' } as const;
  const transfer = { permission: 'inventory.transfer', module: 'inventory' } as const;

  serve('inventory.transfers', view, listTransfers);
  serve('inventory.getTransfer', view, (ctx, { id }) => getTransfer(ctx, id));
  serve('inventory.saveTransfer', { ...transfer, once: true }, (ctx, input) =>
    getTransfer(ctx, saveTransfer(ctx, input)),
  );
  serve('inventory.dispatchTransfer', transfer, (ctx, input) => {
    // A request that still waits is no error: the answer then carries status draft with dispatched
    // false.
    const outcome = requestDispatch(ctx, input);
    return { ...getTransfer(ctx, input.id), ...outcome };
  });
  serve('inventory.receiveTransfer', transfer, (ctx, input) => {
    receiveTransfer(ctx, input);
    return getTransfer(ctx, input.id);
  });
  registerArea('stock_transfer', transferArea);

  // The list channel is not among these, because listTransfers puts the owner condition into its
  // own query.
  const own = { entity: 'stock', owners: 'SELECT user_id AS o FROM stock_transfers WHERE id = ?' } as const;
  ownRecordsOnly('inventory.getTransfer', own);
  ownRecordsOnly('inventory.saveTransfer', own);
  ownRecordsOnly('inventory.dispatchTransfer', own);
  ownRecordsOnly('inventory.receiveTransfer', own);
}
