/*
 * Input rules for the dashboard, data health and AI insight channels, which mostly accept no input
 * at all; only the feedback and fashion channels insist on one.
 */
import { z } from 'zod';

import { calendarDay, empty, id } from './parts.ts';

/**
 * Both days are optional here. fashion.dashboard turns that round with required(), so `from` alone
 * passes for dashboard.insights but is refused there.
 */
const range = () => z.object({ from: calendarDay.optional(), to: calendarDay.optional() });

export const dashboardSchemas = {
  'dashboard.summary': () => range().extend({ date: calendarDay.optional() }).optional(),
  'dashboard.insights': () => range().optional(),
  'dashboard.exceptions': () => range().optional(),
  'dashboard.panels': () => empty.optional(),
  'fashion.dashboard': () => range().required(),
  'insights.dataHealth': () => z.object({ never_sold_days: z.int().optional() }).optional(),
  'ai.insights.list': () => empty.optional(),
  'ai.insights.feedback': () =>
    z.object({
      id,
      status: z.enum(['seen', 'useful', 'not_useful', 'snoozed', 'dismissed']),
      snooze_days: z.int().min(0).max(365).optional(),
    }),
  'ai.insights.run': () => z.object({ full: z.boolean().optional() }).optional(),
};
