/*
 * Passes what the till shows on to the customer display, opens that display, and stores pictures
 * and videos for it and for the sign-in screens. Showing and opening go through the AppContext,
 * while both storing functions hand the data to the media store and then audit the path it gave
 * back.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { SIGN_IN_MIN_WIDTH } from '../../../shared/signIn/design.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { audit } from '../audit/audit.ts';
import { storeDisplayMedia } from '../media/store.ts';
import type { StoredMedia } from './records.ts';

/** What other screens than the till's show: the customer display and the sign-in screens. */

export function pushDisplay(ctx: AppContext, shown: ChannelData<'display.push'>): { ok: true } {
  ctx.showCustomer(shown);
  return { ok: true };
}

export function openDisplay(ctx: AppContext): { opened: boolean } {
  // A host without a customer display leaves this method undefined. The answer says whether there
  // was something to call, not whether a window appeared.
  ctx.openCustomerDisplay?.();
  return { opened: ctx.openCustomerDisplay !== undefined };
}

export function storeForDisplay(
  ctx: ServiceContext,
  { name, kind, data }: ChannelData<'display.storeMedia'>,
): StoredMedia {
  const stored = storeDisplayMedia(name, kind, data);
  audit(ctx, 'settings.display_media_stored', 'settings', null, null, { path: stored.path });
  return stored;
}

/** The width comes with the large copy of a picture only. */
export function storeForSignIn(
  ctx: ServiceContext,
  { name, kind, data, width }: ChannelData<'settings.storeSignInMedia'>,
): StoredMedia {
  // Videos and copies sent without a width skip this check, and a picture of exactly the minimum
  // width passes. It comes before storing, so a refused picture leaves no file.
  if (kind === 'image' && width !== undefined && width < SIGN_IN_MIN_WIDTH) {
    const text = msg('errors.assets.sign_in_image_too_small', { width: SIGN_IN_MIN_WIDTH });
    throw new AppError('invalid_media', text, undefined, 422);
  }
  const stored = storeDisplayMedia(name, kind, data, 'sign-in');
  audit(ctx, 'settings.sign_in_media_stored', 'settings', null, null, { path: stored.path });
  return stored;
}
