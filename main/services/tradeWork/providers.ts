import type { ModuleKey } from '../../../shared/business/modules.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import type { PermissionCode } from '../../../shared/permissions/catalog.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import type { TradeWorkKind, TradeWorkPart } from '../../../shared/tradeWork/tradeWork.ts';
import type { ServiceContext } from '../../context.ts';
import { WORK_TABLES } from '../../db/references.ts';
import { endedBySale, type SoldWork, SYNCED_COLUMNS } from '../../db/syncedColumns.ts';
import type { Tables } from '../../db/tables.ts';
import { invalid } from '../../errors.ts';
import type { SoldSerial } from '../inventory/records.ts';
import { moduleEnabled } from '../settings/modules.ts';
import type { TradeBill, TradeWorkItem } from './records.ts';

/**
 * How the till charges one trade's work without knowing the trade. `settle` and `reverse` run inside the
 * transaction of the sale, deposit, void or refund, so a refusal rolls that back.
 */
export type TradeWorkProvider = {
  kind: TradeWorkKind;
  module: ModuleKey;
  /** The `source` of a sale that holds one piece of this work and nothing else. */
  saleSource: string;
  /** What the cashier needs besides the right to sell. */
  permission?: PermissionCode;
  open(ctx: ServiceContext, query: { search: string; limit: number }): TradeWorkItem[];
  /**
   * Reads the work again and refuses it when it is closed or doesn't offer the part. `amount` comes with a
   * deposit only; without it, bill the deposit that is still requested.
   */
  bill(ctx: ServiceContext, id: number, part: TradeWorkPart, options: { amount?: number }): TradeBill;
  settle(ctx: ServiceContext, id: number, part: TradeWorkPart, settlement: TradeSettlement): void;
  /** Undoes `settle`. Except for a deposit, it does nothing unless the work is linked to the reversed sale. */
  reverse(ctx: ServiceContext, id: number, part: TradeWorkPart, reversal: TradeReversal): void;
  /** `undone` no longer pays for the work, which names the sale of another computer that had charged it too. */
  passOn?(ctx: ServiceContext, id: number, undone: UndoneSale): void;
  /** Some of what the sale sold for the work came back with a return, and the rest stays sold. */
  returnPart?(ctx: ServiceContext, id: number, returned: PartReturn): void;
  /** The numbered units that the customer still has of what the sale sold for the work, for a trade that fits them. */
  soldSerials?(ctx: ServiceContext, id: number, saleId: number): SoldSerial[];
  /** A deposit that the work had ended without was voided, for a trade that lists them itself. */
  removeDeposit?(ctx: ServiceContext, id: number, receiptId: number): unknown;
  /** The work's sale owes more than at the handover, for a trade that notes what each piece of work owes. */
  owe?(ctx: ServiceContext, id: number, amount: number): void;
};

export type TradeSettlement = {
  /** Null for a deposit. */
  sale_id: number | null;
  /** The deposit receipt; null for a sale. */
  receipt_id: number | null;
  receipt_no: string;
  /** What the sale leaves unpaid; 0 for a deposit. */
  balance: number;
  payments: readonly { payment_method_id: number; amount: number; reference?: string | null }[];
  authorized_by: number | null;
  /** What the deposit or the sale takes for this work, after all discounts and earlier deposits. */
  amount: number;
};

export type TradeReversal = {
  sale_id: number | null;
  receipt_id: number | null;
  /** The return that brought the last of it back; null after a void. */
  return_id: number | null;
  amount: number;
  by: 'void' | 'refund';
  /** What earlier returns paid back out of the work's deposits, which it no longer holds. */
  paid_back: readonly PaidBackDeposit[];
  /**
   * How much of each line of the bill the customer had given back before the rest came back. That stays refunded, so the
   * work no longer charges it.
   */
  returned_before: readonly number[];
};

/** `serials` are the numbered units that the return names. */
export type PartReturn = { sale_id: number; return_id: number | null; serials: readonly string[] };

export type UndoneSale = { sale_id: number; by: TradeReversal['by'] };

/** Deposits that were taken without a receipt have no number. */
export type PaidBackDeposit = { receipt_no: string | null; amount: number };

const REFERENCE_COLUMNS: { [Kind in TradeWorkKind]: keyof Tables[(typeof WORK_TABLES)[Kind]] } = {
  laundry_ticket: 'ticket_no',
  appointment: 'appointment_no',
  restaurant_order: 'order_no',
  dispense: 'order_no',
  repair_job: 'job_no',
  atelier_order: 'order_no',
  preorder: 'preorder_no',
  gym_membership: 'membership_no',
};

const providers = new Map<string, TradeWorkProvider>();

/** Each trade calls this once, in its `channels.ts`. */
export function registerTradeProvider(provider: TradeWorkProvider): void {
  providers.set(provider.kind, provider);
}

/** The provider of a stored kind, whether or not its module is still on. */
export function findTradeProvider(kind: string): TradeWorkProvider | undefined {
  return providers.get(kind);
}

export function tradeProvider(kind: string): TradeWorkProvider {
  const provider = providers.get(kind);
  if (!provider) throw invalid(msg('errors.trade.unknown_work'));
  return provider;
}

/** The providers whose module is on and whose work the signed-in person may charge. */
export function activeProviders({ db, user }: ServiceContext): TradeWorkProvider[] {
  return Object.keys(WORK_TABLES)
    .flatMap((kind) => providers.get(kind) ?? [])
    .filter(
      ({ module, permission }) =>
        moduleEnabled(db, module) &&
        (!permission || hasPermission(user?.permissions ?? [], permission, user?.is_super_admin)),
    );
}

/** Stored with every line that pays for work, because the id means something else on another device. */
export function workUuid(ctx: ServiceContext, kind: TradeWorkKind, id: number): string | null {
  const work = ctx.db.prepare<{ uuid: string }>(`SELECT uuid FROM ${WORK_TABLES[kind]} WHERE id = ?`).get(id);
  return work?.uuid ?? null;
}

/** How sales end work of this kind. */
export function soldWork(kind: TradeWorkKind): SoldWork {
  return SYNCED_COLUMNS[WORK_TABLES[kind]]!.sold!;
}

/** The sale that the work was handed over with, or null while it is open. */
export function soldIn(
  ctx: ServiceContext,
  { kind, id }: { kind: TradeWorkKind; id: number },
): number | null {
  const sql = `SELECT sale_id FROM ${WORK_TABLES[kind]} AS w WHERE id = ? AND ${endedBySale(soldWork(kind), 'w')}`;
  return ctx.db.prepare<{ sale_id: number | null }>(sql).get(id)?.sale_id ?? null;
}

/** The id on this device of the work that a stored line paid for, or null when the work isn't here. */
export function localWorkId(
  ctx: ServiceContext,
  kind: TradeWorkKind,
  id: number | null,
  uuid: string | null,
): number | null {
  const work = ctx.db
    .prepare<{ id: number }>(`SELECT id FROM ${WORK_TABLES[kind]} WHERE ${uuid ? 'uuid' : 'id'} = ?`)
    .get(uuid || id);
  return work?.id ?? null;
}

/** Whoever ordered the work, also when they were deleted since. */
export function workCustomer(ctx: ServiceContext, kind: TradeWorkKind, id: number): number | null {
  const sql = `SELECT customer_id FROM ${WORK_TABLES[kind]} WHERE id = ?`;
  return ctx.db.prepare<{ customer_id: number | null }>(sql).get(id)?.customer_id ?? null;
}

/** The work's document number, as a receipt prints it. */
export function workReference(ctx: ServiceContext, kind: TradeWorkKind, id: number): string | null {
  const sql = `SELECT ${REFERENCE_COLUMNS[kind]} AS ref FROM ${WORK_TABLES[kind]} WHERE id = ?`;
  return ctx.db.prepare<{ ref: string }>(sql).get(id)?.ref ?? null;
}
