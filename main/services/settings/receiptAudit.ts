import { defaultReceiptLayout, resolveReceiptLayout } from '../../../shared/printing/receiptLayoutRules.ts';
import { isPlainObject } from '../../../shared/settings/merge.ts';
import type { ReceiptSettings } from '../../../shared/settings/receipt.ts';
import type { ServiceContext } from '../../context.ts';
import { audit } from '../audit/audit.ts';

type Summary = Record<string, unknown>;

/** Writes down what changed on the receipt, field by field, and when its layout went back to the usual one. */
export function auditReceiptChange(
  ctx: ServiceContext,
  before: ReceiptSettings,
  after: ReceiptSettings,
): void {
  const changes = receiptChanges(before, after);
  if (!changes) return;
  audit(ctx, 'settings.receipt_changed', 'receipt', null, changes.before, changes.after);
  if (!isDefaultLayout(before) && isDefaultLayout(after)) {
    audit(ctx, 'settings.receipt_reset', 'receipt', null, ofLayout(changes.before), ofLayout(changes.after));
  }
}

function ofLayout(summary: Summary): Summary {
  return Object.fromEntries(Object.entries(summary).filter(([key]) => /^(layout\.|show_)/.test(key)));
}

function receiptChanges(
  before: ReceiptSettings,
  after: ReceiptSettings,
): { before: Summary; after: Summary } | null {
  const [was, is] = [flatten(before), flatten(after)];
  const changes = { before: {} as Summary, after: {} as Summary };
  for (const key of new Set([...was.keys(), ...is.keys()])) {
    const [old, now] = [was.get(key) ?? null, is.get(key) ?? null];
    if (JSON.stringify(old) === JSON.stringify(now)) continue;
    changes.before[key] = shown(old);
    changes.after[key] = shown(now);
  }
  return Object.keys(changes.after).length > 0 ? changes : null;
}

/** The fields, those of a group as "group.field". The layout is the one in force, whatever of it is saved. */
function flatten(receipt: ReceiptSettings): Map<string, unknown> {
  const fields = new Map<string, unknown>();
  for (const [name, value] of Object.entries({ ...receipt, layout: resolveReceiptLayout(receipt) })) {
    if (!isPlainObject(value)) fields.set(name, value);
    else for (const [inner, part] of Object.entries(value)) fields.set(`${name}.${inner}`, part);
  }
  return fields;
}

/** A shared logo is the picture itself, which would swell the audit trail by a megabyte at each change. */
function shown(value: unknown): unknown {
  return typeof value === 'string' && value.startsWith('data:') ? value.slice(0, value.indexOf(',')) : value;
}

/** Whether the receipt prints with the usual layout of its paper. */
function isDefaultLayout(receipt: ReceiptSettings): boolean {
  if (!receipt.layout) return true;
  const usual = {
    ...receipt,
    layout: defaultReceiptLayout(receipt.paper_width),
    show_logo: true,
    show_tax_id: true,
    show_cashier: true,
  };
  return JSON.stringify(resolveReceiptLayout(receipt)) === JSON.stringify(resolveReceiptLayout(usual));
}
