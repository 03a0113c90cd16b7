import { pulls } from '../../../../shared/onlineStore/onlineStore.ts';
import type { ServiceContext } from '../../../context.ts';
import { detailChangedAt } from '../../../db/editTimes.ts';
import { findRow } from '../../../db/rows.ts';
import type { Tables } from '../../../db/tables.ts';
import { pick } from '../../../pick.ts';
import { saveCustomer } from '../../customers/customers.ts';
import { personWithoutEmail } from '../../customers/duplicates.ts';
import { nullOn } from '../api/errors.ts';
import type { StoreCustomer } from '../api/types.ts';
import { normaliseGmt } from '../api/values.ts';
import { fingerprint, linkByLocal, linkByRemote, saveLink, takeInOnce } from '../links.ts';
import { FROM_STORE_ONLY, hearFromOthers, tellOthers } from '../otherComputers.ts';
import { enqueue, recordJob } from '../queue.ts';
import { isMadeSince } from '../restoredStore.ts';
import type { StoreRun } from '../run.ts';
import { tillMark, uuidFromStore } from '../tillMark.ts';
import { fromWooCustomer, type MappedCustomer, type MappedOrder, toWooCustomer } from './mapping.ts';

/**
 * Customers travel whole. A link keeps a fingerprint of each side as it was last in step, so that what was taken in
 * is not sent back, and the other way round.
 */

type Customer = Tables['customers'];
const FROM_STORE = 'online store';
const CONTACT = ['name', 'email', 'phone', 'address'] as const;

const SENT = ['name', 'email', 'phone'] as const;
type Sent = (typeof SENT)[number];

const sentFingerprint = ({ name, email, phone }: Pick<Customer, Sent>) =>
  fingerprint(name, email?.toLowerCase(), phone);

function customerByEmail(ctx: ServiceContext, email: string): Customer | undefined {
  return ctx.db
    .prepare<Customer>(
      'SELECT * FROM customers WHERE email = ? COLLATE NOCASE AND deleted_at IS NULL ORDER BY id',
    )
    .get(email);
}

/** Many people have only given their telephone at the till. */
const knownCustomer = (ctx: ServiceContext, customer: MappedCustomer): Customer | undefined =>
  (customer.email ? customerByEmail(ctx, customer.email) : undefined) ?? personWithoutEmail(ctx, customer);

const customerByPhone = ({ db }: ServiceContext, phone: string) =>
  db.prepare<Customer>('SELECT * FROM customers WHERE phone = ? AND deleted_at IS NULL').get(phone);

/** Writes the store's details over the till's, and keeps the rest. Nothing is written when nothing differs. */
function saveContact(run: StoreRun, mapped: MappedCustomer, stored?: Customer, uuid?: string | null): number {
  const { ctx } = run;
  const phoneIsTaken = ctx.db
    .prepare('SELECT 1 FROM customers WHERE phone = ? AND id <> ? AND deleted_at IS NULL')
    .get(mapped.phone, stored?.id ?? 0);
  const contact = {
    // A store account without a name goes by its e-mail address, which is no reason to rename somebody.
    name: mapped.name === mapped.email && stored ? stored.name : mapped.name,
    email: mapped.email,
    phone: (phoneIsTaken ? null : mapped.phone) ?? stored?.phone ?? null,
    address: mapped.address ?? stored?.address ?? null,
  };
  if (!stored && uuid) {
    const id = saveCustomer(ctx, { ...contact, source: FROM_STORE }, uuid);
    // What the computer that made them says of them holds, though it arrives later.
    ctx.db.prepare('UPDATE customers SET updated_at = ? WHERE id = ?').run(FROM_STORE_ONLY, id);
    return id;
  }
  if (!stored)
    return takeInOnce(run, 'customer', mapped.email ?? fingerprint(mapped), () =>
      saveCustomer(ctx, { ...contact, source: FROM_STORE }),
    );
  if (CONTACT.every((column) => contact[column] === stored[column])) return stored.id;
  const kept = pick(stored, ['id', 'birthday', 'notes', 'credit_limit', 'customer_group_id']);
  return saveCustomer(ctx, { ...kept, ...contact, is_active: stored.is_active === 1 });
}

/** Creates or updates the till's customer. One who was deleted or forgotten here comes back only with a new order. */
export async function upsertCustomer(
  run: StoreRun,
  remote: StoreCustomer,
  { ordering = false } = {},
): Promise<number | null> {
  const { ctx } = run;
  const mapped = fromWooCustomer(remote);
  if (!mapped.email) return null;
  let link = linkByRemote(run, 'customer', remote.id);
  let linked = link && findRow(ctx, 'customers', link.local_id);
  // On a website that was built anew, a customer may have got the id of another one.
  const isAnother = () =>
    isMadeSince(link, remote) ||
    (linked && linked.name !== mapped.name && customerByEmail(ctx, mapped.email!) !== undefined);
  if (linked?.email?.toLowerCase() !== mapped.email && isAnother()) link = linked = undefined;
  if (link && !linked && !ordering) return null;
  const remote_hash = fingerprint(mapped);
  if (link && linked && link.remote_hash === remote_hash && run.connection.options.customers === 'both') {
    // Changed while another computer kept the store, maybe.
    if (link.local_hash !== sentFingerprint(linked))
      enqueue(ctx, run.connection.id, recordJob('push_customer', linked.id));
    return linked.id;
  }

  let stored = linked ?? knownCustomer(ctx, mapped);
  if (!stored) {
    if (!(await hearFromOthers(run, remote)) && !ordering) return null;
    stored = knownCustomer(ctx, mapped);
  }
  return ctx.db.transaction(() => {
    const unsent = stored ? unsentChanges(run, stored, remote) : {};
    const given = uuidFromStore(remote, mapped.email!);
    const isKnown = ctx.db.prepare('SELECT 1 FROM customers WHERE uuid = ?').get(given);
    const id = saveContact(run, { ...mapped, ...unsent }, stored, isKnown ? null : given);
    const inStore = pick(mapped, Object.keys(unsent) as Sent[]);
    const local_hash = sentFingerprint({ ...findRow(ctx, 'customers', id)!, ...inStore });
    if (Object.keys(unsent).length > 0) enqueue(ctx, run.connection.id, recordJob('push_customer', id));
    saveLink(run, 'customer', id, remote.id, {
      local_hash,
      remote_hash,
      remote_modified_at: remote.date_modified_gmt ?? null,
    });
    return id;
  });
}

/** Whose order it is. Somebody has to owe what is unpaid, as at the till, also where customers stay apart. */
export async function customerForOrder(
  run: StoreRun,
  { customer_id, customer, paid_total, total }: MappedOrder,
): Promise<number | null> {
  const { ctx, client } = run;
  const direction = run.connection.options.customers;
  const isOwed = paid_total < total;
  if (direction === 'off' && !isOwed) return null;
  if (customer_id) {
    const link = linkByRemote(run, 'customer', customer_id);
    const linked = link && findRow(ctx, 'customers', link.local_id);
    // With another address, it may be somebody else who has this id by now.
    if (linked && (!pulls(direction) || linked.email?.toLowerCase() === customer.email)) return linked.id;
    const remote =
      pulls(direction) &&
      // The order itself says who has bought, too.
      (await client.get<StoreCustomer>(`customers/${customer_id}`).catch(client.nullUnlessDown));
    const taken = remote ? await upsertCustomer(run, remote, { ordering: true }) : null;
    if (taken) return taken;
  }
  const { email, phone } = customer;
  if (!email && !isOwed) return null;
  const known = knownCustomer(ctx, customer) ?? (!email && phone && customerByPhone(ctx, phone));
  if (known) return known.id;
  if (!isOwed && !pulls(direction)) return null;
  return saveContact(run, customer);
}

/** What the till has changed since the store did, and has yet to send: another computer may have kept the store so far. */
function unsentChanges(
  run: StoreRun,
  stored: Customer,
  remote: StoreCustomer,
): Partial<Pick<Customer, Sent>> {
  if (run.connection.options.customers !== 'both') return {};
  const modified = normaliseGmt(remote.date_modified_gmt) ?? '';
  const isUnsent = (column: Sent) => {
    const changed = detailChangedAt('customers', stored, column);
    return stored[column] && changed !== stored.created_at && changed > modified;
  };
  return pick(stored, SENT.filter(isUnsent));
}

export async function pullCustomer(run: StoreRun, remoteId: number): Promise<void> {
  if (!pulls(run.connection.options.customers)) return;
  await upsertCustomer(run, await run.client.get<StoreCustomer>(`customers/${remoteId}`));
}

export function customersChangedSince(ctx: ServiceContext, moment: string): number[] {
  return ctx.db
    .prepare<{ id: number }>(
      `SELECT id FROM customers WHERE updated_at >= ? AND email <> '' AND is_walk_in = 0 AND deleted_at IS NULL`,
    )
    .all(moment)
    .map(({ id }) => id)
    .sort((a, b) => a - b);
}

export async function pushCustomer(run: StoreRun, id: number): Promise<void> {
  const { client } = run;
  const customer = findRow(run.ctx, 'customers', id);
  if (!customer?.email) return;
  const link = linkByLocal(run, 'customer', id);
  const local_hash = sentFingerprint(customer);
  // It would open an account for a guest, and write to them about it. An account that they have there comes from there.
  if (link ? link.local_hash === local_hash : customer.source === FROM_STORE) return;
  if (!link && (await tellOthers(run, 'customers', [id])).length === 0) return;
  const { email, ...details } = toWooCustomer({ ...customer, email: customer.email });
  const stored = link
    ? await client.get<StoreCustomer>(`customers/${link.remote_id}`).catch(nullOn(404))
    : (await client.page<StoreCustomer>('customers', { email, role: 'all' })).items[0];
  if (link && link.remote_hash !== (stored && fingerprint(fromWooCustomer(stored)))) {
    // Changed there too, which only full passes look for. What is newer here is sent afterwards. Who has closed their
    // account there gets no new one.
    if (stored) await upsertCustomer(run, stored);
    return;
  }
  // The store takes its own address in other letters for somebody else's.
  const marked = { ...details, meta_data: [tillMark(customer.uuid, email)] };
  const body = stored?.email?.toLowerCase() === email ? marked : { ...marked, email };
  const remote = await (stored
    ? client.put<StoreCustomer>(`customers/${stored.id}`, body)
    : client.post<StoreCustomer>('customers', body));
  saveLink(run, 'customer', id, remote.id, {
    local_hash,
    remote_hash: fingerprint(fromWooCustomer(remote)),
    remote_modified_at: remote.date_modified_gmt ?? null,
  });
}
