/*
 * Connects the channels of customers and customer groups to the services that do the work, each
 * with the permission it asks for. Most handlers pass their input straight on. Reads that may go
 * through very many rows are handed to `longRead`, and the two exports end in a saved file. Saving
 * a customer, adjusting points and setting group prices write first and then answer with a fresh
 * read.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import { after, done, serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { platform } from '../../platform/platform.ts';
import { today } from '../settings/clock.ts';
import { saveCsv } from '../settings/saveCsv.ts';
import { listCustomers } from './customerList.ts';
import { customerHistory, deleteCustomer, getCustomer, saveCustomer, searchCustomers } from './customers.ts';
import { allGroupPrices, productGroupPrices, setProductGroupPrices } from './groupPrices.ts';
import { deleteGroup, listGroups, saveGroup } from './groups.ts';
import { importCustomers } from './importCustomers.ts';
import { adjustPoints, loyaltyHistory } from './loyalty.ts';
import { exportCustomerData, forgetCustomer, openMatters } from './privacy.ts';
import { storedCustomer } from './storedCustomer.ts';

export function registerCustomerHandlers(): void {
  const view = { permission: 'customer.view' } as const;
  const manage = { permission: 'customer.manage' } as const;
  const privacy = { permission: 'customer.privacy' } as const;

  // A cheque is recorded for a customer, and the workshop looks for a client's measurements.
  serve(
    'customers.search',
    { permission: ['customer.view', 'cheque.record', 'atelier.use'] },
    (ctx, { q, limit }) => searchCustomers(ctx, q, limit),
  );
  serve('customers.list', view, (ctx, query) =>
    // It compares every customer's contacts.
    query.duplicates ? longRead(ctx, 'customers.list', query) : listCustomers(ctx, query),
  );
  serve('customers.get', view, (ctx, query) =>
    isWalkIn(ctx, query.id) ? longRead(ctx, 'customers.get', query) : getCustomer(ctx, query),
  );
  serve('customers.history', view, (ctx, query) =>
    isWalkIn(ctx, query.id) ? longRead(ctx, 'customers.history', query) : customerHistory(ctx, query),
  );
  // `saveCustomer` gives back the id, also for a new customer, and the answer is then read the
  // same way as for `customers.get`.
  serve('customers.save', manage, (ctx, input) => getCustomer(ctx, { id: saveCustomer(ctx, input) }));
  serve('customers.delete', { permission: 'customer.delete' }, after(deleteCustomer, done));
  serve('customers.import', manage, importCustomers);
  // Asks for the right to export, not for `customer.view`. The text is awaited before `saveCsv` is
  // called, so a failed read saves no file.
  serve('customers.exportCsv', { permission: 'reports.export' }, async (ctx, query) =>
    saveCsv(
      ctx,
      msg('shell.files.customers'),
      'customers',
      await longRead(ctx, 'customers.exportCsv', query),
    ),
  );

  // The file is named after the customer's code, or the id where the code is null: customer 42
  // without a code gives `customer-42-`, followed by the shop's day.
  serve('customers.exportData', privacy, (ctx, query) => {
    const data = exportCustomerData(ctx, query);
    return platform().saveFile({
      title: msg('shell.files.customer_data'),
      suggestedName: `customer-${data.customer.code ?? query.id}-${today(ctx)}.json`,
      contents: JSON.stringify(data, null, 2),
      mimeType: 'application/json',
    });
  });
  serve('customers.openMatters', privacy, openMatters);
  serve('customers.forget', privacy, after(forgetCustomer, done));

  serve('customers.loyalty', view, loyaltyHistory);
  serve(
    'customers.adjustPoints',
    {
      permission: 'loyalty.manage',
      module: 'loyalty',
      once: true,
      booked: (ctx, { customer_id }) => storedCustomer(ctx, customer_id).loyalty_points,
    },
    (ctx, input) => {
      // The order matters: the customer is read after the adjustment, so the answer holds the new
      // points.
      adjustPoints(ctx, input);
      return getCustomer(ctx, { id: input.customer_id });
    },
  );

  serve('customerGroups.list', view, listGroups);
  serve('customerGroups.save', manage, saveGroup);
  // Its members lose their prices, and nothing brings them back into it.
  serve('customerGroups.delete', { permission: 'customer.delete' }, deleteGroup);
  // Prices of groups go by the product permissions, so `customer.manage` alone does not open them.
  serve('customerGroups.prices', { permission: 'product.view' }, productGroupPrices);
  serve('customerGroups.setPrices', { permission: 'product.edit' }, (ctx, input) => {
    setProductGroupPrices(ctx, input);
    return productGroupPrices(ctx, input);
  });
  // Whoever sells needs these prices, with or without the right to view customers.
  serve('customerGroups.priceList', { permission: 'sale.create' }, allGroupPrices);
}

/** Most of a shop's sales are the walk-in customer's, so adding them up is a job for the read worker. */
function isWalkIn(ctx: ServiceContext, id: number): boolean {
  // An id that does not exist counts as no walk-in, so the ordinary read deals with it.
  return ctx.db.prepare('SELECT 1 FROM customers WHERE id = ? AND is_walk_in = 1').get(id) !== undefined;
}
