/*
 * Connects the channels for settings, business types, printers, numbering and outlets to the
 * functions that do the work, and names the permission that each one asks for. Handlers registered
 * with handle receive the app context, which also reaches the session, the modules in force and
 * those who follow settings; handlers registered with serve receive the service context.
 * registerSettingsHandlers only registers: the rules of each change live in the functions it
 * passes on.
 */
import { after, handle, serve } from '../../ipc/registry.ts';
import { platform } from '../../platform/platform.ts';
import { withdrawSwitchedOff } from '../approvals/engine.ts';
import { previewReceipt } from '../documents/receipt/preview.ts';
import { setUpBusiness } from '../onboarding/setUpBusiness.ts';
import { previewDocument } from '../printing/previewDocument.ts';
import { deletePrinter, listPrinters, printersHere, savePrinter } from '../printing/printers.ts';
import { addBusinessType, businessOverview, removeBusinessType, setBusinessType } from './businessTypes.ts';
import { changeSettings, saveNumbering, settingsInForce } from './changes.ts';
import { saveContact } from './contact.ts';
import { listPaymentMethods, listTaxRates, savePaymentMethod, saveTaxRate } from './money.ts';
import { listNumbering } from './numbering.ts';
import { changeOutlets, listOutlets, outletsFor, setProductOutlets } from './outlets.ts';

const manage = { permission: 'settings.manage' } as const;

export function registerSettingsHandlers(): void {
  handle('settings.get', { public: true }, settingsInForce);
  handle('settings.update', manage, (app, patch) => {
    // The change comes first, because withdrawSwitchedOff has to find the new approval settings
    // already stored. It runs only when the patch touches them.
    const changed = changeSettings(app, patch);
    if (patch.approval_workflows) withdrawSwitchedOff(app.serviceContext());
    return changed;
  });
  handle('settings.completeOnboarding', { public: true }, setUpBusiness);

  // Reports and expenses name them too, whoever reads or writes those.
  serve('settings.listPaymentMethods', {}, listPaymentMethods);
  serve('settings.savePaymentMethod', manage, savePaymentMethod);
  // Whoever writes products needs them too, and may never work at the till.
  serve(
    'settings.listTaxRates',
    { permission: ['pos.use', 'product.create', 'product.edit', 'settings.manage'] },
    listTaxRates,
  );
  serve('settings.saveTaxRate', manage, saveTaxRate);

  // Without a query, or without its all flag, a till sees just its own choice of printers, which
  // leaves out one on a cable at another till.
  serve('settings.listPrinters', { permission: 'pos.use' }, (ctx, query) =>
    query?.all ? listPrinters(ctx) : printersHere(ctx),
  );
  // Saving and deleting both answer with the list for this till, so a screen can replace what it
  // shows without asking again.
  serve('settings.savePrinter', manage, after(savePrinter, printersHere));
  serve('settings.deletePrinter', manage, after(deletePrinter, printersHere));
  handle('settings.listSystemPrinters', manage, () => platform().listSystemPrinters());

  // The input may be missing altogether; the preview then gets no receipt settings.
  serve('settings.previewReceipt', { permission: 'receipt.configure' }, (ctx, input) =>
    previewReceipt(ctx, input?.receipt),
  );
  serve('settings.previewDocument', manage, previewDocument);

  serve('settings.listNumbering', manage, listNumbering);
  serve('settings.saveNumbering', manage, saveNumbering);

  serve('business.types', {}, businessOverview);
  // The type changes need the app context, since followers of the settings are told about them.
  handle('business.setType', manage, setBusinessType);
  handle('business.addType', manage, addBusinessType);
  handle('business.removeType', manage, removeBusinessType);
  serve('business.saveContact', manage, saveContact);

  serve('outlets.list', {}, (ctx) => listOutlets(ctx.db));
  serve('outlets.forProduct', { permission: 'product.view' }, (ctx, { product_id }) =>
    outletsFor(ctx, product_id),
  );
  serve('outlets.setForProduct', { permission: 'product.edit' }, (ctx, { product_id, outlet_ids }) =>
    setProductOutlets(ctx, product_id, outlet_ids),
  );
  serve('outlets.change', { permission: 'product.edit' }, changeOutlets);
}
