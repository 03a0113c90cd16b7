/*
 * Times the daily screens of a gym that also runs a pharmacy: open work, the door and the members,
 * and the dispensing register. All three groups use one shop in turn, and the gym's reads are not
 * all passive: check-ins add visits, and scans for dues queue messages. The order within that
 * group therefore matters. Answers are compared with fixed counts, with the table itself, or with
 * a reference order through `checkPage`.
 */
import { deepStrictEqual, ok, strictEqual } from 'node:assert';
import type { ChannelInput } from '../../main/ipc/schemas/index.ts';
import { scanDues } from '../../main/services/gym/dues.ts';
import type { Shop } from '../../main/testing/shop.ts';
import { tillOf } from '../../main/testing/till.ts';
import { today } from '../../main/testing/today.ts';
import type { BenchRow } from './bench.ts';
import { openLargeShop } from './largeShop.ts';
import { checkPage, LONGEST_STALL, timeRead } from './measure.ts';
import { MEMBERS, UNPAID } from './rows/gymAndPharmacy.ts';

const limit = 50;

/** The gym's door among 20,000 members, and the lists of three trades beside 100,000 past records of each. */
export async function benchGymAndPharmacy(): Promise<BenchRow[]> {
  const shop = await openLargeShop({ type: 'gym' });
  try {
    // The shop opens as a gym, so the pharmacy has to be added before its channels are measured.
    // UTC keeps noon and the day's date the same for the shop and for the SQL below.
    await shop.call('settings.update', {
      timezone: 'UTC',
      extra_business_types: ['pharmacy'],
      modules: { gym_pro: true, pharmacy: true },
    });
    return [...(await benchOpenWork(shop)), ...(await benchGym(shop)), ...(await benchRegister(shop))];
  } finally {
    shop.close();
  }
}

async function benchOpenWork(shop: Shop): Promise<BenchRow[]> {
  const { value } = tillOf(shop);
  return [
    ...(await timeRead(shop, {
      name: 'open appointments, memberships and prescriptions',
      limit,
      read: () => shop.call('tradeWork.open', {}),
      check: (work) => strictEqual(work.length, 150),
    })),
    ...(await timeRead(shop, {
      name: 'the same, searched',
      limit,
      read: () => shop.call('tradeWork.open', { search: '-100040' }),
      // The order counts as well: the appointment comes before the prescription, and nothing else
      // may match.
      check: (work) =>
        deepStrictEqual(
          work.map(({ ref }) => ref),
          ['APT-100040', 'RX-100040'],
        ),
    })),
    ...(await timeRead(shop, {
      name: 'appointments of a day',
      limit,
      read: () => shop.call('appointments.day', { day: today() }),
      check: (rows) =>
        strictEqual(
          rows.length,
          value('SELECT COUNT(*) FROM appointments WHERE date(starts_at) = ?', today()),
        ),
    })),
    ...(await timeRead(shop, {
      name: 'prescriptions awaiting payment',
      limit,
      read: () => shop.call('pharmacy.orders', { status: 'awaiting_payment', pageSize: 25 }),
      // The total must cover all unpaid prescriptions, not just the 25 on the page.
      check: ({ total }) => strictEqual(total, UNPAID),
    })),
  ];
}

async function benchGym(shop: Shop): Promise<BenchRow[]> {
  const { value } = tillOf(shop);
  // Starts at the lowest member id and is moved on by every timed check-in below.
  let customer_id = value('SELECT MIN(customer_id) FROM gym_memberships');
  // Read now, while `customer_id` is still the lowest id, so the searched member does not depend
  // on how many check-ins run.
  const code = value<string>('SELECT code FROM customers WHERE id = ?', customer_id + 500);
  shop.db.exec(
    `INSERT OR REPLACE INTO notification_transports (channel, is_enabled, updated_at) VALUES ('email', 1, ''), ('sms', 1, '')`,
  );
  // Both scans for dues use this same moment, so the second cannot find something new merely
  // because time has passed.
  const noon = new Date(`${today()}T12:00:00Z`);
  return [
    ...(await timeRead(shop, {
      name: 'gym check-in',
      limit: 10,
      read: () => {
        // Every run takes another member, 997 ids further on: from 1000 the first is 1997 and the
        // next 2994. The check expects exactly one visit used, which holds only for somebody who
        // has not come before.
        customer_id += 997;
        return shop.call('gym.checkIn', { customer_id });
      },
      check: ({ checkin, member }) =>
        deepStrictEqual([checkin.outcome, member.current?.visits_used], ['ok', 1]),
    })),
    ...(await timeRead(shop, {
      name: 'gym members, searched',
      limit,
      read: () => shop.call('gym.members', { search: code }),
      check: (members) => ok(members.some((member) => member.code === code)),
    })),
    ...(await timeRead(shop, {
      name: 'gym members',
      limit,
      read: () => shop.call('gym.members'),
      // Only members with a current membership are counted; the others may be in the list too.
      check: (members) => strictEqual(members.filter(({ current }) => current).length, 500),
    })),
    ...(await timeRead(shop, {
      name: "today's visits at the door",
      limit,
      read: () => shop.call('gym.checkins', { date: today(), limit: 5000 }),
      // Counted in the table rather than fixed, because the check-ins above have added visits of
      // today.
      check: (visits) =>
        strictEqual(
          visits.length,
          value('SELECT COUNT(*) FROM gym_checkins WHERE date(checked_in_at) = ?', today()),
        ),
    })),
    ...(await timeRead(shop, {
      name: 'gym plans',
      limit,
      read: () => shop.call('gym.plans'),
      check: ([plan]) => strictEqual(plan?.active_members, MEMBERS),
    })),
    ...(await timeRead(shop, {
      name: 'gym insights',
      mainThreadLimit: LONGEST_STALL,
      read: () => shop.call('gym.insights'),
      check: ({ active_members }) => strictEqual(active_members, MEMBERS),
    })),
    ...(await timeRead(shop, {
      name: 'gym dues, a scan that queues',
      limit: LONGEST_STALL,
      // Each timed scan must itself queue at least 100 messages, so an idle scan cannot pass for a
      // working one.
      read: () => scanDues(shop.app, noon),
      check: (queued) => ok(queued >= 100),
    })),
    ...(await shop.call('gym.remindDues').then(() =>
      timeRead(shop, {
        name: 'gym dues, a scan with nothing new',
        limit: LONGEST_STALL,
        // The reminders are sent first, and the timing starts only when that call has finished.
        // Placed before the queuing scan, it would leave that one nothing to do.
        read: () => scanDues(shop.app, noon),
        check: (queued) => strictEqual(queued, 0),
      }),
    )),
  ];
}

async function benchRegister(shop: Shop): Promise<BenchRow[]> {
  const restricted = { restrictedOnly: true };
  // Sorts by the medicine's name, looked up for each record and compared without regard to case.
  const name = '(SELECT name FROM products WHERE id = product_id) COLLATE NOCASE';
  // biome-ignore format: one case a line
  const cases: [string, ChannelInput<'pharmacy.register'>, where: string, order?: string][] = [
    ['restricted', restricted, 'is_restricted'],
    ['restricted, searched', { ...restricted, search: 'P-1002' }, `is_restricted AND prescription_no LIKE 'P-1002%'`],
    ['restricted, by medicine', { ...restricted, sort: 'product_name' }, 'is_restricted', name],
    ['all, middle page', { page: 1000 }, 'TRUE'],
    ['all, searched', { search: 'P-1002' }, `prescription_no LIKE 'P-1002%'`],
    ['all, by medicine', { sort: 'product_name' }, 'TRUE', name],
    ['all, middle page by prescriber', { sort: 'prescriber', page: 1000 }, 'TRUE', 'prescriber'],
  ];
  const rows: BenchRow[] = [];
  for (const [label, query, where, order] of cases) {
    // Voided records are left out, and the id always comes last in the order, so equal names or
    // prescribers still have one right sequence. Without `order` the newest id comes first; by
    // prescriber it reads `prescriber, id DESC`.
    const sql = `SELECT id FROM dispense_records WHERE voided_at IS NULL AND ${where} ORDER BY ${order ? `${order}, ` : ''}id DESC`;
    const read = () => shop.call('pharmacy.register', query);
    rows.push(
      ...(await timeRead(shop, {
        name: `dispensing register, ${label}`,
        limit,
        read,
        // Ids can be compared directly because the order above leaves no ties.
        check: (page) => checkPage(shop, page, 'id', sql),
      })),
    );
  }
  return rows;
}
