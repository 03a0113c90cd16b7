/*
 * Shows how a receipt would look with settings still being edited. The unsaved patch is laid over
 * the stored receipt settings, the result is joined with the shop's letterhead and a made-up sale,
 * and that context is rendered. Nothing here writes the patch back.
 */
import { deepMerge } from '../../../../shared/settings/merge.ts';
import type { ReceiptSettings } from '../../../../shared/settings/receipt.ts';
import type { SettingsPatch } from '../../../../shared/settings/settings.ts';
import type { ServiceContext } from '../../../context.ts';
import type { ReceiptContext } from '../../sales/records.ts';
import { getSettings } from '../../settings/settings.ts';
import { letterhead, receiptOnPaper } from '../letterhead.ts';
import type { ReceiptPreview } from '../records.ts';
import { receiptCodeFor } from './code.ts';
import { renderReceiptHtml } from './renderReceiptHtml.ts';
import { sampleReceiptContext } from './sample.ts';

type UnsavedReceipt = SettingsPatch['receipt'];

/** The receipt settings as they would be after saving. */
export function mergedReceipt(ctx: ServiceContext, unsaved: UnsavedReceipt): ReceiptSettings {
  // Without a patch the stored settings are used as they are.
  return deepMerge(getSettings(ctx.db).receipt, unsaved ?? {}) as ReceiptSettings;
}

/** The shop's receipt for a made-up sale, with settings that need not be saved yet. */
export function sampleReceipt(ctx: ServiceContext, unsaved?: UnsavedReceipt): ReceiptContext {
  const settings = mergedReceipt(ctx, unsaved);
  // Currency is taken out of the letterhead so that a missing locale can be filled in; the sample
  // needs a string there.
  const { currency, ...head } = letterhead(ctx);
  return sampleReceiptContext({
    ...head,
    currency: { ...currency, locale: currency.locale ?? '' },
    settings: receiptOnPaper(head.t, settings),
    cashier: ctx.user?.full_name,
  });
}

export function previewReceipt(ctx: ServiceContext, unsaved?: UnsavedReceipt): ReceiptPreview {
  const sample = sampleReceipt(ctx, unsaved);
  // Both results come from the same sample, so the code's report matches the receipt shown.
  return { html: renderReceiptHtml(sample), code: receiptCodeFor(sample) };
}
