/*
 * Binds the channels for collections, preorders, consignments and the lookbook to the functions
 * that answer them, each under a permission and one shared module name. Most handlers pass the
 * input on and at most wrap a bare number into an object. Preorders differ: the readiness check
 * runs before they are listed and after one is changed. The same check is also hooked into the
 * reminder scan, and the preorder work is registered as a trade provider.
 */
import { serve } from '../../ipc/registry.ts';
import { longRead } from '../../platform/longReads/longRead.ts';
import { onScan } from '../atelier/reminders/scan.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { registerTradeProvider } from '../tradeWork/providers.ts';
import { assignStyles, listCollections, saveCollection } from './collections.ts';
import { getConsignment, listConsignments, sendConsignment } from './consignments.ts';
import { listLookbook, saveLookbookItem } from './lookbook.ts';
import { checkPreorders } from './preorderReadiness.ts';
import { cancelPreorder, changePreorder, createPreorder, getPreorder, listPreorders } from './preorders.ts';
import { preorderWork } from './preorderWork.ts';
import { settleConsignment, takeReportBack } from './settleConsignment.ts';

const module = 'production';
const view = { permission: 'product.view', module } as const;
const edit = { permission: 'product.edit', module } as const;
const moveStock = { permission: 'inventory.adjust', module } as const;

/**
 * The module is asked first, so a scan in a shop that has it switched off stops there and does not
 * touch the preorders.
 */
const scanPreorders: Parameters<typeof onScan>[0] = (ctx, at) =>
  moduleEnabled(ctx.db, module) && checkPreorders(ctx, at);

export function registerReadyToWearHandlers(): void {
  registerTradeProvider(preorderWork);
  onScan(scanPreorders);

  serve('rtw.collections', view, (ctx, { includeInactive }) => listCollections(ctx, includeInactive));
  serve('rtw.collection', view, (ctx, { id }) => longRead(ctx, 'rtw.collection', id));
  serve('rtw.saveCollection', edit, (ctx, input) => ({ id: saveCollection(ctx, input) }));
  serve('rtw.assignStyles', edit, (ctx, input) => ({ count: assignStyles(ctx, input) }));

  serve('rtw.preorders', { permission: 'sale.view', module }, (ctx, { status }) => {
    // Has to run before the list is read, so that whatever the check changes is in the same
    // answer.
    checkPreorders(ctx);
    return listPreorders(ctx, status);
  });
  serve('rtw.createPreorder', { permission: 'sale.create', module, once: true }, createPreorder);
  serve('rtw.changePreorder', { permission: 'sale.create', module }, (ctx, input) => {
    changePreorder(ctx, input);
    checkPreorders(ctx);
    // Read again after the check instead of returning what the change gave, so the caller sees the
    // state that the check left.
    return getPreorder(ctx, input.id);
  });
  // Whoever takes it may ask: the service wants the approval of somebody who may give money back.
  serve('rtw.cancelPreorder', { permission: ['sale.create', 'sale.refund'], module }, cancelPreorder);

  serve('rtw.consignments', view, listConsignments);
  serve('rtw.consignment', view, (ctx, { id }) => getConsignment(ctx, id));
  serve('rtw.sendConsignment', { ...moveStock, once: true }, sendConsignment);
  serve(
    'rtw.settleConsignment',
    { ...moveStock, once: true, booked: (ctx, { id }) => getConsignment(ctx, id).reports.length },
    settleConsignment,
  );
  serve('rtw.takeReportBack', moveStock, takeReportBack);

  serve('rtw.lookbook', view, (ctx, { all }) => listLookbook(ctx, all));
  serve('rtw.saveLook', edit, (ctx, input) => ({ id: saveLookbookItem(ctx, input) }));
}
