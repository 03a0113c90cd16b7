/*
 * Checks the payloads for the settings screens: payment methods, tax rates, printers, previews,
 * numbering, business types and outlets. The larger forms, for the settings themselves and for
 * onboarding, have their schemas elsewhere and are only attached to their channels here. Receipt
 * previews and test prints can carry a receipt that has not been saved yet, checked by the same
 * unsavedReceipt rule in both.
 */
import { z } from 'zod';
import { BUSINESS_TYPES } from '../../../shared/business/businessTypes.ts';
import { PRINTED_DOCUMENTS } from '../../../shared/printing/documentPaper.ts';
import { PAYMENT_KINDS } from '../../../shared/settings/paymentMethods.ts';
import { onboardingInput } from './onboarding.ts';
import { customFieldValues, empty, id, label, pct } from './parts.ts';
import { documentPaperChoice, settingsPatch, unsavedReceipt } from './settingsPatch.ts';

/**
 * Setting, adding and removing a type share this rule, so all three accept just the types listed
 * in BUSINESS_TYPES.
 */
const businessType = () => z.object({ business_type: z.enum(BUSINESS_TYPES) });
/**
 * An empty list passes: setForProduct must be sent a list, but it may name no outlet.
 */
const outletIds = z.array(id).max(500);

/**
 * Where a whole payload is optional, as for listPrinters, previewReceipt and testPrint, the
 * channel can be called with nothing. saveContact needs all four texts, though each may be blank,
 * so a form has to send the fields it didn't change as well. A printer's fields are checked
 * without regard to its kind or connection: a network printer without an address passes here, as
 * does a label language on a receipt printer. In outlets.change, add and remove are both optional
 * and may name the same outlet, but at least one product is required.
 */
export const settingsSchemas = {
  'settings.get': () => empty,
  'settings.update': settingsPatch,
  'settings.completeOnboarding': onboardingInput,

  'settings.listPaymentMethods': () => empty,
  'settings.savePaymentMethod': () =>
    z.object({
      id: id.optional(),
      code: z.string().trim().max(40).optional(),
      name: label,
      kind: z.enum(PAYMENT_KINDS),
      opens_drawer: z.boolean().optional(),
      is_active: z.boolean().optional(),
      sort_order: z.int().optional(),
      custom_fields: customFieldValues.optional(),
    }),
  'settings.listTaxRates': () => empty,
  'settings.saveTaxRate': () =>
    z.object({
      id: id.optional(),
      name: label,
      rate: pct,
      is_default: z.boolean().optional(),
      is_active: z.boolean().optional(),
    }),

  // With `all`, also the printers that are attached to other computers.
  'settings.listPrinters': () => z.object({ all: z.boolean().optional() }).optional(),
  'settings.savePrinter': () =>
    z.object({
      id: id.optional(),
      name: label,
      kind: z.enum(['receipt', 'kitchen', 'label', 'a4']),
      connection: z.enum(['system', 'network', 'usb', 'preview']),
      address: z.string().trim().max(300).nullish(),
      paper_width: z.int().min(20).max(300).optional(),
      is_default: z.boolean().optional(),
      is_active: z.boolean().optional(),
      category_ids: z.array(id).max(500).nullish(),
      label_language: z.enum(['tspl', 'zpl']).nullish(),
      dpi: z.int().min(72).max(1200).nullish(),
      print_left_mm: z.number().min(0).max(20).nullish(),
      print_width_mm: z.number().min(30).max(80).nullish(),
      // Where a network printer stands. Without it, that is where it was, or the branch at work.
      branch_id: id.nullish(),
    }),
  'settings.deletePrinter': () => z.object({ id }),
  'settings.listSystemPrinters': () => empty,

  'settings.previewReceipt': () => z.object({ receipt: unsavedReceipt().optional() }).optional(),
  'settings.previewDocument': () =>
    z.object({ document: z.enum(PRINTED_DOCUMENTS), paper: documentPaperChoice().nullish() }),
  'settings.testPrint': () =>
    z.object({ receipt: unsavedReceipt().optional(), printer_profile_id: id.nullish() }).optional(),

  'settings.listNumbering': () => empty,
  'settings.saveNumbering': () =>
    z.object({
      key: z.string().min(1).max(40),
      prefix: z.string().max(12),
      padding: z.int().min(1).max(12),
      yearly: z.boolean(),
    }),

  'business.types': () => empty,
  'business.setType': businessType,
  'business.addType': businessType,
  'business.removeType': businessType,
  'business.saveContact': () =>
    z.object({
      address: z.string().trim().max(500),
      phone: z.string().trim().max(40),
      email: z.string().trim().max(160),
      country: z.string().trim().max(80),
    }),

  'outlets.list': () => empty,
  'outlets.forProduct': () => z.object({ product_id: id }),
  'outlets.setForProduct': () => z.object({ product_id: id, outlet_ids: outletIds }),
  'outlets.change': () =>
    z.object({
      product_ids: z.array(id).min(1).max(100_000),
      add: outletIds.optional(),
      remove: outletIds.optional(),
    }),
};
