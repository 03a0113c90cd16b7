/*
 * Looks up a customer by id for the other services and turns a missing row into a not-found error,
 * so callers needn't check for undefined.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { notFound } from '../../errors.ts';

/** The customer's row, deleted or not. */
export function storedCustomer(ctx: ServiceContext, id: number): Tables['customers'] {
  const customer = ctx.db.prepare<Tables['customers']>('SELECT * FROM customers WHERE id = ?').get(id);
  if (!customer) throw notFound(msg('errors.missing.customer'));
  return customer;
}
