/*
 * Serves the part of the WooCommerce REST API that the tests need, over HTTPS and from the records
 * in a `StoreData`. A request is noted, checked for its keys and write permission, offered to the
 * test's interceptor, and then routed by `answer` on its method and path. Lists go through
 * `listPage` for filters and pages, and product writes through `saveOne` or `batch`. A
 * `StoreRefusal` thrown along the way becomes the error response.
 */
import type { ServerResponse } from 'node:http';

import { pick } from '../../pick.ts';
import type { StoreRecord } from '../../services/onlineStore/api/types.ts';
import { type Certificate, makeCertificate } from '../certificates.ts';
import { startHttpServer } from '../httpServer.ts';
import { type Body, found, StoreData, StoreRefusal } from './storeData.ts';

export const STORE_KEYS = { consumer_key: `ck_${'a1'.repeat(20)}`, consumer_secret: `cs_${'b2'.repeat(20)}` };

/** The store is east of UTC, where a filter with a "Z" hides an hour. */
const ZONE_OFFSET = 3_600_000;

export type StoreRequest = { method: string; path: string; query: URLSearchParams; body: Body };

/** `work` does what the store would and returns its answer. True leaves the response to the test, or unanswered. */
export type Interceptor = (request: StoreRequest, response: ServerResponse, work: () => unknown) => unknown;

export type FakeStore = {
  url: string;
  certificate: Certificate;
  data: StoreData;
  /** "GET products", oldest first. */
  requests: string[];
  intercept: Interceptor | null;
  /** Whether the keys may only read. */
  readOnly: boolean;
  /** Where the public address of the webhooks leads to. */
  receiver: string | null;
  close(): Promise<void>;
};

/** A WooCommerce store over real HTTPS, with the quirks of a real one. */
export async function startFakeStore(data = new StoreData()): Promise<FakeStore> {
  const certificate = await makeCertificate();
  const server = await startHttpServer(async (received, response) => {
    const { pathname, searchParams: query } = new URL(received.path, 'https://store');
    // The store answers in any folder of its website.
    const path = pathname.replace(/^.*\/wp-json\/wc\/v3\//, '');
    // A request without a body, such as a GET, is given an empty object.
    const request = {
      method: received.method,
      path,
      query,
      body: JSON.parse(received.body.toString() || '{}'),
    };
    store.requests.push(`${request.method} ${path}`);
    // Clients see the store's own clock here, which may differ from that of the computer.
    response.setHeader('date', data.now.toUTCString());
    server.requests.length = 0;
    try {
      // The keys may come in the query or as Basic authorization. Without either, `given` is an
      // empty string and is refused below.
      const given = query.has('consumer_key')
        ? `${query.get('consumer_key')}:${query.get('consumer_secret')}`
        : atob(received.headers.authorization?.slice('Basic '.length) ?? '');
      if (given !== Object.values(STORE_KEYS).join(':')) {
        // An unknown key and a known key with a wrong secret get different error codes, though
        // both are a 401.
        if (!given.startsWith(`${STORE_KEYS.consumer_key}:`)) {
          throw new StoreRefusal(401, 'woocommerce_rest_cannot_view', 'Sorry, you cannot list resources.');
        }
        throw new StoreRefusal(401, 'woocommerce_rest_authentication_error', 'Consumer secret is invalid.');
      }
      if (store.readOnly && request.method !== 'GET') {
        const message = 'The API key provided does not have write permissions.';
        throw new StoreRefusal(401, 'woocommerce_rest_authentication_error', message);
      }
      const work = () => answer(data, request, response);
      // Anything but true lets the store do the work itself. An interceptor that calls `work` must
      // therefore finish the response and return true, or a write happens twice.
      if ((await store.intercept?.(request, response, work)) === true) return;
      const answered = JSON.stringify(work());
      if (`${request.method} ${path}` === 'POST webhooks') await ping(store, JSON.parse(answered));
      response.end(answered);
    } catch (error) {
      if (!(error instanceof StoreRefusal)) throw error;
      response.writeHead(error.status).end(JSON.stringify(error.body));
    }
  }, certificate);
  // The handler above uses `store` before this line in the text, but runs only on a request, and
  // the address is not handed out until the function returns.
  const store: FakeStore = {
    url: server.url,
    certificate,
    data,
    requests: [],
    intercept: null,
    readOnly: false,
    receiver: null,
    close: server.close,
  };
  return store;
}

/** Unsigned, and sent before the call that creates the webhook is answered. One that nobody takes is no failure. */
async function ping({ receiver }: FakeStore, { id, delivery_url }: Body): Promise<void> {
  if (!receiver) return;
  const { pathname } = new URL(String(delivery_url));
  // Keeps the path of the delivery address and swaps its host for the receiver, since the public
  // address leads nowhere in a test.
  const response = await fetch(receiver + pathname, {
    method: 'POST',
    body: new URLSearchParams({ webhook_id: String(id) }),
  });
  if (!response.ok) throw new Error(`The ping was answered ${response.status}`);
}

function answer(
  data: StoreData,
  { method, path, query, body }: StoreRequest,
  response: ServerResponse,
): unknown {
  // The first number in the path: 12 for `products/12/variations/batch`, and NaN where there is
  // none.
  const id = Number(/\d+/.exec(path)?.[0]);
  const fields = query.get('_fields')?.split(',');
  const list = <T extends StoreRecord>(records: Iterable<T>) =>
    listPage([...records], query, response).map((record) =>
      fields ? (pick(record, fields as (keyof T)[]) as T) : record,
    );
  // A missing or empty filter lets all records through. Just the wanted text is lowercased here,
  // so a test that ignores case must lowercase the record's side.
  const byText = (name: string, test: (wanted: string) => boolean) =>
    !query.get(name) || test(query.get(name)!.toLowerCase());
  switch (`${method} ${path.replace(/\d+/, ':id')}`) {
    case 'GET products': {
      // A search by SKU finds variations as well, while the plain list leaves out whatever has a
      // parent.
      const sku = query.get('sku');
      // A comma separates several.
      const products = sku
        ? sku.split(',').flatMap((one) => data.bySku(one) ?? [])
        : [...data.products.values()].filter((one) => !one.parent_id);
      return list(products.filter(({ status }) => status !== 'trash')).map((product) => data.shown(product));
    }
    case 'GET products/:id':
      return data.shown(found(data.products.get(id)));
    case 'POST products':
      return saveOne(data, body);
    case 'PUT products/:id':
      // The id of the path comes last, so it wins over one in the body.
      return saveOne(data, { ...body, id });
    case 'POST products/batch':
      return batch(data, body, {});
    case 'GET products/:id/variations':
      return list(data.variationsOf(id)).map((variation) => data.shown(variation));
    case 'POST products/:id/variations/batch':
      return batch(data, body, { parent_id: id });
    case 'GET products/categories':
      return list(
        [...data.categories.values()].filter(({ name }) =>
          byText('search', (text) => name.toLowerCase().includes(text)),
        ),
      );
    case 'POST products/categories':
      return data.addCategory(String(body.name));
    case 'PUT products/categories/:id':
      return data.addCategory(String(body.name), id);
    case 'GET orders':
      return list(
        [...data.orders.values()].filter(({ status }) =>
          query.has('status') ? query.get('status')!.split(',').includes(status) : status !== 'trash',
        ),
      );
    case 'GET orders/:id':
      return found(data.orders.get(id));
    case 'GET orders/:id/refunds':
      // An unknown order is a 404, while a known one without refunds gives an empty list.
      found(data.orders.get(id));
      return list(data.refunds.get(id) ?? []);
    case 'GET customers':
      return list(
        [...data.customers.values()].filter(({ email }) =>
          byText('email', (text) => text === email?.toLowerCase()),
        ),
      );
    case 'GET customers/:id':
      return found(data.customers.get(id));
    case 'POST customers':
      return data.saveCustomer(body);
    case 'PUT customers/:id':
      return data.saveCustomer({ ...body, id });
    case 'POST webhooks': {
      const webhook = { ...body, id: data.nextId() };
      data.webhooks.set(webhook.id, webhook);
      return webhook;
    }
    case 'GET webhooks':
      return list(
        [...data.webhooks.values()].filter(({ status }) =>
          byText('status', (text) => text === status),
        ) as StoreRecord[],
      );
    case 'PUT webhooks/:id':
      return Object.assign(found(data.webhooks.get(id)), body);
    case 'DELETE webhooks/:id':
      if (query.get('force') !== 'true') throw new StoreRefusal(501, 'woocommerce_rest_trash_not_supported');
      found(data.webhooks.get(id));
      return { deleted: data.webhooks.delete(id) };
    case 'GET system_status':
      return { environment: { version: '11.0.1' }, settings: { currency: 'USD' } };
    case 'GET settings/general/woocommerce_calc_taxes':
      return { value: data.pricesIncludeTax === null ? 'no' : 'yes' };
    case 'GET settings/tax/woocommerce_prices_include_tax':
      return { value: data.pricesIncludeTax ? 'yes' : 'no' };
    case 'GET taxes':
      return list(data.taxRates);
    case 'GET data/currencies/current':
      return { code: 'USD' };
    default:
      throw new StoreRefusal(404, 'rest_no_route');
  }
}

function listPage<T extends StoreRecord>(
  records: T[],
  query: URLSearchParams,
  response: ServerResponse,
): T[] {
  const perPage = Number(query.get('per_page') ?? 10);
  if (perPage > 100) throw new StoreRefusal(400, 'rest_invalid_param');
  // The stored dates carry no zone and are UTC, hence the added "Z". A missing date becomes NaN,
  // which fails the comparison below and drops the record from a filtered list.
  const time = (record: T, property: string) => Date.parse(`${(record as Body)[property]}Z`);
  let listed = records;
  for (const [filter, property] of Object.entries({
    after: 'date_created_gmt',
    modified_after: 'date_modified_gmt',
  })) {
    const text = query.get(filter);
    if (!text) continue;
    if (!text.includes('T')) throw new StoreRefusal(400, 'rest_invalid_param');
    const zoned = text.endsWith('Z');
    // With `dates_are_gmt`, 10:00 without a "Z" means 10:00 UTC, but "10:00Z" is moved to 11:00
    // and hides the hour between. Without that parameter, a plain 10:00 is the store's local time,
    // thus 09:00 UTC, and "10:00Z" stays as it is.
    const shift = (zoned ? ZONE_OFFSET : 0) - (query.get('dates_are_gmt') === 'true' ? 0 : ZONE_OFFSET);
    const limit = Date.parse(zoned ? text : `${text}Z`) + shift;
    listed = listed.filter((record) => time(record, property) > limit);
  }
  const include = query.get('include')?.split(',').map(Number);
  if (include) listed = listed.filter(({ id }) => include.includes(id));
  if (query.get('orderby') === 'modified') {
    listed = listed.toSorted((a, b) => time(a, 'date_modified_gmt') - time(b, 'date_modified_gmt'));
  }
  // The totals count what passed the filters, before the page is cut out: 25 records at 10 a page
  // make 3 pages.
  response
    .setHeader('x-wp-total', listed.length)
    .setHeader('x-wp-totalpages', Math.ceil(listed.length / perPage));
  // Pages count from 1, so page 3 of 10 starts at index 20. A page past the end is empty.
  const start = (Number(query.get('page') ?? 1) - 1) * perPage;
  return listed.slice(start, start + perPage);
}

/** Only a batch takes a number for a price, or cuts a count. */
function saveOne(data: StoreData, body: Body) {
  if (typeof body.regular_price === 'number' || !Number.isInteger(body.stock_quantity ?? 0)) {
    throw new StoreRefusal(400, 'rest_invalid_param');
  }
  return data.written(data.saveProduct(body));
}

function batch(
  data: StoreData,
  { create = [], update = [] }: { create?: Body[]; update?: Body[] },
  shared: Body,
) {
  // Creates and updates share the limit: 60 and 40 pass, 60 and 41 are refused before anything is
  // saved.
  if (create.length + update.length > 100)
    throw new StoreRefusal(413, 'woocommerce_rest_request_entity_too_large');
  // Moves the clock before saving, so records of this batch are stamped later than those written
  // just before it.
  data.passSeconds(3);
  const save = (item: Body) => {
    try {
      return data.written(data.saveProduct({ ...item, ...shared }));
    } catch (error) {
      if (!(error instanceof StoreRefusal)) throw error;
      // A refused item is answered in its own place, with id 0 if it was to be created, and the
      // rest of the batch is still saved.
      return { id: item.id ?? 0, error: error.body };
    }
  };
  return { create: create.map(save), update: update.map(save) };
}
