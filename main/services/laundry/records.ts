/*
 * Describes the shapes in which laundry data leaves the database code. Most build on the table row
 * types, narrowing text columns to the shared unions and adding values that are not columns of
 * that table. A ticket grows from its list form into the detail form, while run stops pick a few
 * of its fields. These are compile-time types, so they don't check what a row really holds.
 */
import type { Finish, LaundrySettings, Starch } from '../../../shared/laundry/pricing.ts';
import type { Intake, LaundryStatus, LaundryStep, ReturnMode } from '../../../shared/laundry/stages.ts';
import type { PageResult } from '../../../shared/paging.ts';
import type { Tables } from '../../db/tables.ts';
import type { PaidBy } from '../sales/records.ts';
import type { StatusChange } from '../tradeWork/records.ts';

/**
 * Maps a channel name to its answer. Saving a service, garment type or price answers with a list,
 * not with the saved row.
 */
export interface LaundryAnswers {
  'laundry.tickets': PageResult<LaundryTicket>;
  'laundry.get': TicketDetail;
  'laundry.create': TicketDetail;
  'laundry.update': TicketDetail;
  'laundry.saveDetails': TicketDetail;
  'laundry.setStatus': TicketDetail;
  'laundry.cancel': TicketDetail;
  'laundry.runs': RunSheet;
  'laundry.ticketHtml': { html: string };

  'laundry.services': LaundryService[];
  'laundry.saveService': LaundryService[];
  'laundry.garments': GarmentType[];
  'laundry.saveGarment': GarmentType[];
  'laundry.prices': GarmentPrice[];
  'laundry.savePrice': GarmentPrice[];
  'laundry.settings': LaundrySettings;
  'laundry.saveSettings': LaundrySettings;
}

/**
 * Steps are a parsed list here, but JSON text in the table.
 */
export type LaundryService = Omit<Tables['laundry_services'], 'steps'> & { steps: LaundryStep[] };
export type GarmentType = Tables['garment_types'];
export type GarmentPrice = Tables['laundry_prices'];

export type LaundryTicket = Omit<Tables['laundry_tickets'], 'status' | 'intake' | 'return_mode'> & {
  status: LaundryStatus;
  intake: Intake;
  return_mode: ReturnMode;
  customer_name: string;
  customer_phone: string | null;
};

export type LaundryTicketItem = Omit<Tables['laundry_ticket_items'], 'starch' | 'finish'> & {
  starch: Starch | null;
  finish: Finish | null;
};

/**
 * Also what an edit starts from: pricing matches sent items against `items` to keep their prices
 * and tags.
 */
export type TicketDetail = LaundryTicket & {
  customer_address: string | null;
  user_name: string | null;
  /** What was paid back of garments and fees. It is still in `total`. */
  returned: number;
  /** What the customer paid or owes for it, after a discount at the till and without what came back. */
  charged: number;
  items: LaundryTicketItem[];
  deposit_payments: PaidBy[];
  history: StatusChange<LaundryStatus>[];
  route: LaundryStatus[];
};

/**
 * One shape serves pickups and deliveries, so the separate times and addresses of a ticket become
 * a single `at` and `address`.
 */
export type RunStop = Pick<
  LaundryTicket,
  | 'id'
  | 'ticket_no'
  | 'status'
  | 'contact_phone'
  | 'rider'
  | 'customer_name'
  | 'customer_phone'
  | 'piece_count'
  | 'balance_due'
> & { at: string | null; address: string | null };

export type RunSheet = { date: string; pickups: RunStop[]; deliveries: RunStop[] };
