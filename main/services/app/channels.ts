/*
 * Ties each channel name to the function that answers it and to who may call it. Functions given
 * to serve work with a ServiceContext, while those given to handle take the AppContext or need no
 * context at all. The work itself is done in the neighbouring modules, in the platform or in the
 * context's open carts.
 */
import { BUSINESS_TYPE_LIST } from '../../../shared/business/resolution.ts';
import { handle, serve } from '../../ipc/registry.ts';
import { platform } from '../../platform/platform.ts';
import { exportLogs, keepImage, openExternal, selectDirectory, selectImage, withSavedFile } from './files.ts';
import { openWorkOf } from './openWork.ts';
import { openDisplay, pushDisplay, storeForDisplay, storeForSignIn } from './screens.ts';

/**
 * Answered without a session too, as a window needs app.bootstrap to draw the sign-in screen.
 */
const anybody = { public: true } as const;
const manage = { permission: 'settings.manage' } as const;

export function registerAppHandlers(): void {
  // The list is put on top of what the context answers, and is optional in BootstrapPayload for
  // that reason.
  handle('app.bootstrap', anybody, (ctx) => ({ ...ctx.bootstrap(), business_types: BUSINESS_TYPE_LIST }));
  handle('app.version', anybody, () => {
    const { version, name } = platform();
    return { version, host: name, shell: null, runtime: process.version };
  });
  handle('app.openExternal', anybody, (_, { url }) => openExternal(url));
  handle('app.selectDirectory', manage, selectDirectory);
  serve('app.selectImage', {}, selectImage);
  serve('app.storeImage', {}, keepImage);
  handle('app.revealFile', anybody, (_, { path }) => withSavedFile('revealFile', path));
  handle('app.openFile', anybody, (_, { path }) => withSavedFile('openFile', path));
  handle('app.exportLogs', {}, exportLogs);
  serve('business.unfinishedWork', manage, openWorkOf);

  serve('settings.storeSignInMedia', manage, storeForSignIn);
  handle('carts.keep', { permission: 'pos.use' }, ({ openCarts }, { key, cart }) =>
    openCarts.keep(key, cart),
  );
  // Only the first call gets the carts of the last run. OpenCarts then puts an empty record in
  // their place, so that a second window doesn't open the same carts again.
  handle('carts.left', { permission: 'pos.use' }, ({ openCarts }) => openCarts.left());
  const whoClosesShifts = { permission: ['cash.shift', 'cash.shift.any'] } as const;
  handle('carts.partPayments', whoClosesShifts, ({ openCarts }, { user_id }) =>
    openCarts.partPaymentsTo(user_id),
  );
  handle('display.push', { permission: 'pos.use' }, pushDisplay);
  handle('display.current', anybody, (ctx) => ctx.customerDisplay);
  serve('display.storeMedia', manage, storeForDisplay);
  handle('display.open', { permission: 'pos.use' }, openDisplay);
}
