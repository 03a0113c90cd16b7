import { FASHION_CATEGORIES } from '../../../shared/fashion/production.ts';
import { HANG_TAG_TEMPLATE } from '../../../shared/labels/template.ts';
import type { ServiceContext } from '../../context.ts';
import { seedNamedRow } from '../../db/seeds/seededRows.ts';
import type { BackgroundJob } from '../../platform/backgroundJobs.ts';
import { moduleEnabled } from '../settings/modules.ts';
import { getSetting, setSetting } from '../settings/options.ts';
import { getSettings } from '../settings/settings.ts';
import { seedMeasurementTemplates } from './measurements/templates.ts';
import { seedReminderTemplates } from './reminders/templates.ts';

const SEEDED = 'fashion.defaults_seeded';

/** What a fashion house starts with: categories, measurement templates, reminders and the hang tag. */
export function seedFashionDefaults(ctx: ServiceContext): void {
  ctx.db.transaction(() => {
    FASHION_CATEGORIES.forEach((name, sort_order) => {
      seedNamedRow(ctx, 'categories', { name, sort_order });
    });
    seedMeasurementTemplates(ctx);
    seedReminderTemplates(ctx);
    seedNamedRow(ctx, 'label_templates', {
      name: HANG_TAG_TEMPLATE.name,
      config_json: JSON.stringify(HANG_TAG_TEMPLATE),
    });
    setSetting(ctx.db, SEEDED, true);
  });
}

/** A business that did not get the defaults at set-up gets them once: at the next start, or when it adds the atelier. */
export const fashionDefaultsJob: BackgroundJob = {
  name: 'Fashion defaults',
  start(app) {
    const { onboarded, business_type } = getSettings(app.db);
    const isHouse = business_type === 'fashion_design' || moduleEnabled(app.db, 'atelier');
    if (!onboarded || !isHouse || getSetting(app.db, SEEDED, false)) return;
    seedFashionDefaults({ ...app.serviceContext(), user: null });
  },
  stop() {},
};
