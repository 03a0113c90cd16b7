import type { BackgroundJob } from '../../platform/backgroundJobs.ts';

/** The engine and its receiver run while the "ecommerce" module is on. */
export const onlineStoreJob: BackgroundJob = {
  name: 'The online store',
  start(app) {
    if (app.modules().ecommerce) app.woo.start();
    else app.woo.stop();
    return app.woo.syncReceiver();
  },
  stop: (app) => app.woo.close(),
};
