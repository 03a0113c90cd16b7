import { serve } from '../../ipc/registry.ts';
import { getCustomer, saveCustomer, searchCustomers } from './customers.ts';
import { allGroupPrices, productGroupPrices, setProductGroupPrices } from './groupPrices.ts';
import { deleteGroup, listGroups, saveGroup } from './groups.ts';
import { adjustPoints, loyaltyHistory } from './loyalty.ts';

export function registerCustomerHandlers(): void {
  serve('customers.search', { permission: 'customer.view' }, (ctx, { q, limit }) =>
    searchCustomers(ctx, q, limit),
  );
  serve('customers.get', { permission: 'customer.view' }, getCustomer);
  serve('customers.save', { permission: 'customer.manage' }, (ctx, input) =>
    getCustomer(ctx, { id: saveCustomer(ctx, input) }),
  );
  serve('customers.loyalty', { permission: 'customer.view' }, loyaltyHistory);
  serve('customers.adjustPoints', { permission: 'loyalty.manage', module: 'loyalty' }, (ctx, input) => {
    adjustPoints(ctx, input);
    return getCustomer(ctx, { id: input.customer_id });
  });

  serve('customerGroups.list', { permission: 'customer.view' }, listGroups);
  serve('customerGroups.save', { permission: 'customer.manage' }, saveGroup);
  serve('customerGroups.delete', { permission: 'customer.manage' }, deleteGroup);
  serve('customerGroups.prices', { permission: 'product.view' }, productGroupPrices);
  serve('customerGroups.setPrices', { permission: 'product.edit' }, (ctx, input) => {
    setProductGroupPrices(ctx, input);
    return productGroupPrices(ctx, input);
  });
  serve('customerGroups.priceList', { permission: 'sale.create' }, allGroupPrices);
}
