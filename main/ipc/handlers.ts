import { registerCatalogHandlers } from '../services/catalogue/channels.ts';
import { registerSettingsHandlers } from '../services/settings/channels.ts';

/** Every domain's channels. Where several guard one channel, they do it in this order. */
export function registerAllHandlers(): void {
  registerSettingsHandlers();
  registerCatalogHandlers();
}
