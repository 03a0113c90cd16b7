import { serve } from '../../ipc/registry.ts';
import { getCustomer } from '../customers/customers.ts';
import { getPayment, receivePaymentInShift } from './payments.ts';
import { customerReceivable, openSales } from './receivables.ts';

export function registerReceivableHandlers(): void {
  const takePayment = { permission: 'customer.credit', once: true } as const;
  const viewSales = { permission: 'sale.view' } as const;
  const viewCustomers = { permission: 'customer.view' } as const;

  serve('customers.receivePayment', takePayment, (ctx, payment) => {
    receivePaymentInShift(ctx, payment);
    return getCustomer(ctx, { id: payment.customer_id });
  });
  serve('payments.record', takePayment, (ctx, payment) =>
    getPayment(ctx, { id: receivePaymentInShift(ctx, payment) }),
  );
  serve('payments.get', viewSales, getPayment);

  serve('receivables.customer', viewCustomers, (ctx, { id }) => customerReceivable(ctx, id));
  serve('receivables.openSales', viewSales, (ctx, { customer_id }) => openSales(ctx, customer_id));
}
