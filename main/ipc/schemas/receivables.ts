import { z } from 'zod';

import { id, longText, money, optionalId } from './parts.ts';

// An amount of 0 or less passes here: the service refuses it with its own message.
const payment = () =>
  z.object({
    customer_id: id,
    amount: money,
    payment_method_id: optionalId,
    sale_id: optionalId,
    reference: z.string().max(120).nullish(),
    note: longText,
  });

export const receivableSchemas = {
  'customers.receivePayment': payment,
  'payments.record': payment,
  'payments.get': () => z.object({ id }),
  'receivables.customer': () => z.object({ id }),
  'receivables.openSales': () => z.object({ customer_id: id }),
};
