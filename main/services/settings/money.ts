import { type MessageDescriptor, msg } from '../../../shared/i18n/descriptor.ts';
import { isMoneyMethod, isPaidEarlier, paymentMethodCode } from '../../../shared/settings/paymentMethods.ts';
import type { ServiceContext } from '../../context.ts';
import { identityUuid } from '../../db/identities.ts';
import { findRow, insertRow, markForSync, updateRow } from '../../db/rows.ts';
import { invalid, notFound } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { saveValuesForId } from '../customFields/saveValues.ts';
import type { PaymentMethod, TaxRate } from './records.ts';
import { getSettings, updateSettings } from './settings.ts';

/** How people pay, and the tax on what they buy: the two short lists behind every sale. */

export function listPaymentMethods(ctx: ServiceContext): PaymentMethod[] {
  return ctx.db
    .prepare<PaymentMethod>('SELECT * FROM payment_methods WHERE deleted_at IS NULL ORDER BY sort_order, id')
    .all();
}

type MethodRules = {
  /** The refusal of a method that is missing or switched off. */
  unavailable?: MessageDescriptor;
  /** The refusal of an account, a gift card or a voucher; a function where it differs by kind. */
  notMoney?: MessageDescriptor | ((kind: string) => MessageDescriptor);
  /** Money may go back the way it came, also when that method was switched off since. */
  allowInactive?: boolean;
  /** The method that an edited record already has, which stays acceptable. */
  previousId?: number | null;
};

/** The one test of whether money may be taken, paid or given back by a method outside checkout. Returns its kind. */
export function takeableMethodKind(ctx: ServiceContext, methodId: number, rules: MethodRules = {}): string {
  const { unavailable = msg('errors.sales.selected_payment_method_not_available'), notMoney = unavailable } =
    rules;
  const method = ctx.db.prepare<PaymentMethod>('SELECT * FROM payment_methods WHERE id = ?').get(methodId);
  if (method && method.id === rules.previousId) return method.kind;
  if (!method || method.deleted_at || !(method.is_active || rules.allowInactive)) throw invalid(unavailable);
  if (!isMoneyMethod(method))
    throw invalid(typeof notMoney === 'function' ? notMoney(method.kind) : notMoney);
  return method.kind;
}

export function savePaymentMethod(
  ctx: ServiceContext,
  input: ChannelData<'settings.savePaymentMethod'>,
): PaymentMethod[] {
  const { custom_fields, ...given } = input;
  const { code, name, kind, opens_drawer = false, is_active = true } = given;
  const method = { name, kind, opens_drawer, is_active };
  ctx.db.transaction(() => {
    let { id } = given;
    if (id) {
      refuseMissing(ctx, 'payment_methods', id);
      assertStaysHidden(ctx, id, method);
      assertKindFits(ctx, id, kind);
      // The code is what sales and reports know the method by, so a new name leaves it alone.
      updateRow(ctx, 'payment_methods', id, { ...method, sort_order: given.sort_order ?? 0 });
    } else {
      const added = { ...method, code: code || codeOf(name), sort_order: given.sort_order ?? 99 };
      id = insertRow(ctx, 'payment_methods', added, false);
      markForSync(ctx, 'payment_methods', id);
    }
    saveValuesForId(ctx, 'payment_methods', id, custom_fields, { creating: !given.id });
    audit(ctx, 'settings.payment_method', 'payment_method', given.id, null, given);
  });
  return listPaymentMethods(ctx);
}

/** Offered at the till, money taken earlier would pay with nothing; as cash, it would be counted in the drawer twice. */
function assertStaysHidden(
  ctx: ServiceContext,
  id: number,
  next: { kind: string; is_active: boolean },
): void {
  const stored = findRow(ctx, 'payment_methods', id);
  if (stored && isPaidEarlier(stored) && (next.is_active || next.kind !== stored.kind)) {
    throw invalid(msg('errors.layby.method_is_automatic'));
  }
}

/** Every table that says how money was taken, paid or given back. */
const PAYMENTS = {
  sale_payments: 'payment_method_id',
  customer_payments: 'payment_method_id',
  deposit_receipt_payments: 'payment_method_id',
  atelier_payments: 'payment_method_id',
  layby_payments: 'payment_method_id',
  supplier_payments: 'payment_method_id',
  expenses: 'payment_method_id',
  sale_returns: 'refund_method_id',
};

/** Drawers, reports and balances of the past go by the kind, so it stays once money was taken with the method. */
function assertKindFits(ctx: ServiceContext, id: number, kind: string): void {
  if (findRow(ctx, 'payment_methods', id)?.kind === kind) return;
  const isUsed = Object.entries(PAYMENTS).some(([table, column]) =>
    ctx.db.prepare(`SELECT 1 FROM ${table} WHERE ${column} = ? LIMIT 1`).get(id),
  );
  if (isUsed) throw invalid(msg('errors.settings.method_kind_fixed'), { field: 'kind' });
}

const OTHER_SCRIPT = /(?!\p{Script=Latin})\p{L}/u;

/**
 * A name in another script gets a code from its digest. Computers that work apart take two methods with one code for the
 * same, so a number would make one of "微信支付" here and "现金" there.
 */
function codeOf(name: string): string {
  const code = paymentMethodCode(name);
  if (/[a-z0-9]/.test(code) && !OTHER_SCRIPT.test(name)) return code;
  return paymentMethodCode(identityUuid('method', [name]).slice(0, 15));
}

export function listTaxRates(ctx: ServiceContext): TaxRate[] {
  return ctx.db
    .prepare<TaxRate>('SELECT * FROM tax_rates WHERE deleted_at IS NULL ORDER BY is_default DESC, rate')
    .all();
}

/**
 * The default only moves: saving another rate as the default takes it from the one that had it. New products are
 * charged it, so it can't be hidden.
 */
export function saveTaxRate(ctx: ServiceContext, input: ChannelData<'settings.saveTaxRate'>): TaxRate[] {
  const { name, rate, is_active = true } = input;
  ctx.db.transaction(() => {
    let { id } = input;
    if (id) refuseMissing(ctx, 'tax_rates', id);
    if (!is_active && (input.is_default || isDefaultRate(ctx, id))) {
      throw invalid(msg('settings.payments.tax.default_stays'), { field: 'is_active' });
    }
    if (id) {
      updateRow(ctx, 'tax_rates', id, { name, rate, is_active });
    } else {
      id = insertRow(ctx, 'tax_rates', { name, rate, is_active, is_default: 0 }, false);
      markForSync(ctx, 'tax_rates', id);
    }
    if (input.is_default) {
      const moved = ctx.db
        .prepare<{ id: number }>('SELECT id FROM tax_rates WHERE is_default <> (id = ?)')
        .all(id);
      for (const row of moved) updateRow(ctx, 'tax_rates', row.id, { is_default: row.id === id });
      updateSettings(ctx, { default_tax_rate_id: id });
    }
    audit(ctx, 'settings.tax_rate', 'tax_rate', id, null, input);
  });
  return listTaxRates(ctx);
}

function isDefaultRate(ctx: ServiceContext, id: number | undefined): boolean {
  if (!id) return false;
  return id === getSettings(ctx.db).default_tax_rate_id || findRow(ctx, 'tax_rates', id)?.is_default === 1;
}

function refuseMissing(ctx: ServiceContext, table: 'payment_methods' | 'tax_rates', id: number): void {
  if (ctx.db.prepare(`SELECT 1 FROM ${table} WHERE id = ? AND deleted_at IS NULL`).get(id)) return;
  throw notFound(msg(table === 'tax_rates' ? 'errors.missing.tax_rate' : 'errors.missing.payment_method'));
}
