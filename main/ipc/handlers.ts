import { registerAppHandlers } from '../services/app/channels.ts';
import { registerAuditHandlers } from '../services/audit/channels.ts';
import { registerCatalogHandlers } from '../services/catalogue/channels.ts';
import { registerSettingsHandlers } from '../services/settings/channels.ts';
import { registerAuthHandlers } from '../services/users/channels.ts';

/** Every domain's channels. Where several guard one channel, they do it in this order. */
export function registerAllHandlers(): void {
  registerAppHandlers();
  registerAuthHandlers();
  registerSettingsHandlers();
  registerAuditHandlers();
  registerCatalogHandlers();
}
