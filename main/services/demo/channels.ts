/*
 * Connects the `demo.seed` call to the loader, using the business type in the shop's settings.
 */
import { serve } from '../../ipc/registry.ts';
import { getSettings } from '../settings/settings.ts';
import { seedDemo } from './demo.ts';

export function registerDemoHandlers(): void {
  serve('demo.seed', { permission: 'settings.manage' }, (ctx) =>
    seedDemo(ctx, getSettings(ctx.db).business_type),
  );
}
