/*
 * Connects the label channels to the code that answers them, once `registerLabelHandlers` is
 * called. Templates are listed, saved and deleted through `templates.ts`, while both rendering
 * channels hand their request to `longRead`. Listing and rendering need the view permission,
 * saving and deleting the edit one.
 */
import { LABEL_STOCKS } from '../../../../shared/labels/stocks.ts';
import { DEFAULT_LABEL_TEMPLATE } from '../../../../shared/labels/template.ts';
import { SYMBOLOGIES } from '../../../../shared/printing/barcodes/symbologies.ts';
import { after, serve } from '../../../ipc/registry.ts';
import { longRead } from '../../../platform/longReads/longRead.ts';
import { deleteLabelTemplate, listLabelTemplates, saveLabelTemplate } from './templates.ts';

const view = { permission: 'product.view', module: 'labels' } as const;
const edit = { permission: 'product.edit', module: 'labels' } as const;

export function registerLabelHandlers(): void {
  serve('labels.templates', view, (ctx) => ({
    templates: listLabelTemplates(ctx),
    symbologies: SYMBOLOGIES,
    fallback: DEFAULT_LABEL_TEMPLATE,
    stocks: LABEL_STOCKS,
  }));
  serve('labels.saveTemplate', edit, after(saveLabelTemplate, listLabelTemplates));
  serve('labels.deleteTemplate', edit, after(deleteLabelTemplate, listLabelTemplates));
  serve('labels.render', view, (ctx, request) => longRead(ctx, 'labels.render', request));
  // The later `module` overrides the one spread from `view`, so this channel belongs to `products`
  // and keeps the same permission.
  serve('products.labelHtml', { ...view, module: 'products' }, (ctx, request) =>
    longRead(ctx, 'products.labelHtml', request),
  );
}
