import { CloudServices } from '../../services/cloud/cloudServices.ts';
import type { Shop } from '../shop.ts';
import { aiRoutes } from './ai.ts';
import { apiKeyRoutes } from './apiKeys.ts';
import { backupRoutes } from './backups.ts';
import { deviceRoutes } from './devices.ts';
import { joinRoutes } from './join.ts';
import { mailRoutes } from './mail.ts';
import { noticeRoutes } from './notices.ts';
import { platformRoutes } from './platform.ts';
import { pushRoutes } from './push.ts';
import { qrRoutes } from './qr.ts';
import { startCloudServer } from './server.ts';
import { syncRoutes } from './sync.ts';

export type TestCloud = Awaited<ReturnType<typeof startCloud>>;

/** The one stand-in for the cloud service. A family of routes is a file here and a line below. Close it after use. */
export async function startCloud() {
  const server = await startCloudServer();
  // biome-ignore format: one family a line, so that additions never meet
  const families = {
    ai: aiRoutes(server),
    apiKeys: apiKeyRoutes(server),
    backups: backupRoutes(server),
    devices: deviceRoutes(server),
    join: joinRoutes(server),
    notices: noticeRoutes(server),
    mail: mailRoutes(server),
    platform: platformRoutes(server),
    push: pushRoutes(server),
    qr: qrRoutes(server),
    sync: syncRoutes(server),
  };
  return {
    ...server,
    ...families,
    /** Gives the shop a token and the platform configuration. Shops of one `business` are its tills. */
    async connect(shop: Pick<Shop, 'app' | 'platform'>, business = 'corner-shop'): Promise<void> {
      const cloud = new CloudServices(shop.app, shop.platform, families.platform.publicKey);
      shop.app.cloud = cloud;
      cloud.saveAccount({
        token: server.issueToken(business),
        account_id: business,
        service_url: server.url,
      });
      await cloud.platformConfig.refresh();
    },
  };
}
