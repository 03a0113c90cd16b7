/*
 * Laundry tickets are taken in, changed, cancelled and handed over through shop calls, and
 * deposits on them are voided. The prepare step adds a service first, because items() reads a
 * service id from the till when it builds the garments. The other actions look tickets up by
 * status, so they build on tickets taken in before them.
 */
import { addLaundryService } from '../../trades/laundry.ts';
import type { Computer, DomainActions } from '../computer.ts';
import { NAMED_CUSTOMERS } from './customers.ts';
import { payForWork } from './sales.ts';

const kind = 'laundry_ticket';
/**
 * The column has no table prefix, so the deposit query below can join another table only while
 * that table has no status column of its own.
 */
const OPEN = `status IN ('received', 'ready')`;

/**
 * The garments of one call share a service id but draw their quantities separately: a count of 2
 * gives two shirt lines, perhaps with quantities 1 and 4.
 */
function items({ till, int }: Computer) {
  const service_id = till.value('SELECT id FROM laundry_services');
  return Array.from({ length: int(1, 3) }, () => ({
    garment_name: 'Shirt',
    service_id,
    quantity: int(1, 4),
  }));
}

export const laundryActions: DomainActions = {
  modules: ['laundry'],
  // Each computer has its own price list.
  localColumns: ['laundry_ticket_items.service_id'],
  prepare: ({ shop }) => addLaundryService(shop, 'Wash & Iron'),
  actions: {
    'take in laundry with a deposit': (computer) =>
      computer.shop.call('laundry.create', {
        customer_id: computer.any('customers', NAMED_CUSTOMERS).id,
        items: items(computer),
        deposit: 200,
        deposit_method_id: computer.till.methodId('cash'),
      }),
    'replace the garments of a ticket': (computer) =>
      computer.shop.call('laundry.update', {
        id: computer.any('laundry_tickets', `status = 'received'`).id,
        items: items(computer),
      }),
    'give a deposit on laundry back': ({ shop, till, any }) => {
      // Deposit lines refer to their ticket by uuid, not by id, so the join has to go through
      // source_uuid.
      const open = `SELECT l.receipt_id FROM deposit_receipt_lines l JOIN laundry_tickets t ON t.uuid = l.source_uuid WHERE ${OPEN}`;
      const { id } = any('deposit_receipts', `status <> 'voided' AND id IN (${open})`);
      return shop.call('deposits.void', { id, reason: 'Not wanted', authorized_by: till.personId('owner') });
    },
    'cancel a laundry ticket': ({ shop, any, int }) =>
      shop.call('laundry.cancel', { id: any('laundry_tickets', OPEN).id, refund: int(0, 1) === 1 }),
    'hand laundry over': (computer) =>
      payForWork(computer, { kind, id: computer.any('laundry_tickets', OPEN).id, part: 'balance' }),
  },
};
