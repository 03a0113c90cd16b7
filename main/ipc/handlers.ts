import { registerCatalogHandlers } from '../services/catalogue/channels.ts';
import { registerI18nHandlers } from '../services/i18n/channels.ts';

/** Every domain's channels. Where several guard one channel, they do it in this order. */
export function registerAllHandlers(): void {
  registerCatalogHandlers();
  registerI18nHandlers();
}
