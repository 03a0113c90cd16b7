import { serve } from '../../ipc/registry.ts';
import { getCustomer, saveCustomer, searchCustomers } from './customers.ts';

export function registerCustomerHandlers(): void {
  serve('customers.search', { permission: 'customer.view' }, (ctx, { q, limit }) =>
    searchCustomers(ctx, q, limit),
  );
  serve('customers.get', { permission: 'customer.view' }, getCustomer);
  serve('customers.save', { permission: 'customer.manage' }, (ctx, input) =>
    getCustomer(ctx, { id: saveCustomer(ctx, input) }),
  );
}
