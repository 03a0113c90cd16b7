/*
 * Sets up three managers and one daily schedule, lets two of them leave, and reads the resulting
 * notices back from the table.
 */
import { expect, test } from 'vitest';
import { openShop, SHOP_PASSWORD } from '../../testing/shop.ts';
import { reportFormerReaders } from './formerReaders.ts';

test('the business is told once that the reports still go to somebody who has left, unless a colleague reads them too', async () => {
  const shop = openShop();
  const person = (username: string, email: string, phone: string) => ({
    username,
    full_name: username,
    email,
    phone,
    password: SHOP_PASSWORD,
    role_codes: ['manager'],
  });
  // The schedule below has this number without spaces. Both reduce to the digits 2348035550101, so
  // they match.
  const { id: sam } = await shop.call('users.save', person('Sam', 'Sam@example.com', '+234 803 555 0101'));
  const { id: eve } = await shop.call('users.save', person('Eve', 'shop@example.com', ''));
  // Tom has Eve's address and stays active, so her departure raises no notice.
  await shop.call('users.save', person('Tom', 'shop@example.com', ''));
  await shop.call('notifications.saveSchedule', {
    name: 'Evening',
    report_key: 'sales_daily',
    frequency: 'daily',
    time_of_day: '20:00',
    email_recipients: ['shop@example.com'],
    whatsapp_numbers: ['+2348035550101'],
  });
  const told = () => {
    reportFormerReaders(shop.ctx(null));
    return shop.db
      .prepare<{ title: string; body: string }>(
        `SELECT title, body FROM notifications WHERE kind = 'report.former_reader'`,
      )
      .all();
  };
  expect(told()).toEqual([]);
  for (const user_id of [sam, eve]) await shop.call('users.setActive', { user_id, active: false });
  expect(told()).toMatchObject([{ body: expect.stringContaining('+234 803 555 0101') }]);
  // The check runs once more here, with the same person and address and so the same dedupe key,
  // and adds no row.
  expect(told()).toHaveLength(1);
  shop.close();
});
