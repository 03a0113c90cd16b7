import { serve } from '../../ipc/registry.ts';
import { saveSupplier, storedSupplier } from './suppliers.ts';

export function registerPurchasingHandlers(): void {
  serve('suppliers.save', { permission: 'supplier.manage', module: 'suppliers' }, (ctx, input) =>
    storedSupplier(ctx, saveSupplier(ctx, input)),
  );
}
