/*
 * Checks which category and permissions a kind of notification leads to, and when quiet hours hold
 * back a push. A kind that is not known falls back to the system category and to whoever holds
 * settings.manage.
 */
import { expect, test } from 'vitest';
import { notificationAudience } from './audiences.ts';
import { outsideQuietHours } from './quietHours.ts';

test.each([
  ['waiter.unanswered', 'kitchen', ['waiter.manage', 'restaurant.manage']],
  ['waiter.order_ready', 'kitchen', []],
  ['report.failed', 'system', ['settings.manage']],
  ['atelier_order_at_risk', 'orders', ['atelier.order']],
  ['never heard of', 'system', ['settings.manage']],
])('"%s" is told to its own people', (kind, category, permissions) => {
  expect(notificationAudience(kind)).toMatchObject({ category, permissions });
});

// From 22:00 to 07:00 is 1320 to 420 in minutes, so the hours wrap past midnight. Equal ends, or
// one that is empty, mean no quiet hours.
test.each([
  ['22:00', '07:00', '23:30', false],
  ['22:00', '07:00', '06:59', false],
  ['22:00', '07:00', '07:00', true],
  ['22:00', '07:00', '21:59:30', true],
  ['13:00', '14:00', '13:00', false],
  ['13:00', '14:00', '14:00', true],
  ['09:00', '09:00', '09:00', true],
  ['22:00', '', '23:00', true],
])('with quiet hours from %s to %s a push at %s goes out: %s', (start, end, time, goesOut) => {
  expect(outsideQuietHours('normal', { start, end }, time)).toBe(goesOut);
  expect(outsideQuietHours('high', { start, end }, time)).toBe(true);
});
