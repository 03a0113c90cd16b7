/*
 * Keeps a numbered log of changes for each business and passes them between its devices. A push
 * goes through `accept` into the log, and the other devices' open streams then hear of the new
 * head. A pull reads on from the caller's cursor. A data reset marks entries in the same log and
 * waits for the devices to acknowledge it. Entries are marked but never removed, because version
 * numbers and cursors both rest on their positions.
 */
import type { ServerResponse } from 'node:http';
import type {
  DataResetReceipt,
  DataResetRequest,
  PulledChanges,
  SyncChange,
  UploadedChange,
  UploadResult,
} from '../../services/cloud/wire.ts';
import type { CloudResetStatus } from '../../services/dataReset/records.ts';
import { type CloudHandler, type CloudServer, Refusal } from './server.ts';

/**
 * `superseded` means that a later change of the same record was accepted, `cleared` that a reset
 * covered it. A pull leaves out cleared entries always, superseded ones only when history is off.
 */
type Stored = { change: SyncChange; deviceId: string; superseded?: boolean; cleared?: boolean };

/**
 * `receipts` is keyed by device id. The device that ordered the reset needs no receipt.
 */
type Reset = DataResetRequest & {
  orderedBy: string;
  removed: number;
  receipts: Map<string, DataResetReceipt>;
};

/** A server may keep no more of a record's uuid. */
const LONGEST_UUID = 64;

/** What the server keeps of one business. */
class SyncedBusiness {
  /** Change number n is at index n - 1. */
  readonly log: Stored[] = [];
  readonly resets: Reset[] = [];
  /** When each device last shared its records. */
  readonly devices = new Map<string, string | null>();
  /**
   * Open live replies, each with the id of its device. One device may hold several.
   */
  readonly streams = new Map<ServerResponse, string>();
  syncRequestedAt: string | null = null;
  /**
   * The newest entry of each record, under "entity:uuid". It is the same object as in the log, so
   * marking it marks the log too.
   */
  #latest = new Map<string, Stored>();
  /**
   * Holds accepted results only. A stale or rejected item sent again under its key is judged
   * afresh.
   */
  #answered = new Map<string, UploadResult>();

  /** The later edit wins, by the clocks of the devices. A repeated key changes nothing. */
  accept(item: UploadedChange): UploadResult {
    const { idempotency_key, entity, entity_uuid, operation, payload, device_id } = item;
    const known = this.#answered.get(idempotency_key);
    if (known) return { ...known, status: 'duplicate' };
    if (entity_uuid.length > LONGEST_UUID)
      return { idempotency_key, status: 'rejected', message: 'uuid too long' };
    const current = this.#latest.get(`${entity}:${entity_uuid}`);
    // The times are compared as text, which follows time order when both are ISO strings of one
    // form. At 10:00 stored, an edit of 09:59 is stale, while another of 10:00 is accepted. A
    // cleared record no longer holds back older edits.
    if (
      current &&
      !current.cleared &&
      String(current.change.payload.updated_at) > String(payload.updated_at)
    ) {
      return { idempotency_key, status: 'stale', current: current.change };
    }
    const server_version = this.log.length + 1;
    const change = {
      entity,
      entity_uuid,
      operation,
      payload,
      server_version,
      updated_at: new Date().toISOString(),
    };
    const stored = { change, deviceId: device_id };
    // Must use the entry looked up above, before `#latest` is pointed at the new one.
    if (current) current.superseded = true;
    this.log.push(stored);
    this.#latest.set(`${entity}:${entity_uuid}`, stored);
    const result = { idempotency_key, status: 'accepted', server_version };
    this.#answered.set(idempotency_key, result);
    return result;
  }

  /**
   * The number of the last change sent by another device. With a log from A, B, A the head is 2
   * for A and 3 for B. If nobody else has sent anything, -1 + 1 gives 0.
   */
  headFor(deviceId: string): number {
    return this.log.findLastIndex((stored) => stored.deviceId !== deviceId) + 1;
  }
}

/** The sync and data reset routes. */
export function syncRoutes(server: CloudServer) {
  const businesses = new Map<string, SyncedBusiness>();
  // The routes read these at each request, so a test can change them midway.
  const options = {
    pageSize: 200,
    /** Whether a pull also brings the states of a record that a later one replaced. */
    keepsHistory: true,
    /** Whether a pull also brings what the asking device sent itself. The head never counts that. */
    returnsOwn: false,
    /** Wraps every push and pull, so that a test can lose, repeat or delay it. `handle` does the server's work. */
    network: (_request: Parameters<CloudHandler>[0], handle: () => unknown): unknown => handle(),
  };

  // A business comes into being when first asked for. Tests and routes get the same object, so
  // both see one state.
  function business(name = 'corner-shop'): SyncedBusiness {
    if (!businesses.has(name)) businesses.set(name, new SyncedBusiness());
    return businesses.get(name)!;
  }

  // `options.network` is looked up per request, so a replacement works at once. The handler runs
  // as often as `handle` is called, and not at all if it never is.
  const overNetwork = (route: string, handler: CloudHandler) =>
    server.on(route, (request) => options.network(request, () => handler(request)));

  overNetwork('POST /api/sync/push', (request) => {
    const kept = business(request.business);
    const results = request.json<{ items: UploadedChange[] }>().items.map((item) => kept.accept(item));
    // Runs after the whole batch, so the head already counts all of its accepted items. The
    // sender's own streams are passed over.
    for (const [stream, deviceId] of kept.streams) {
      if (deviceId !== request.deviceId) stream.write(`data: {"head":${kept.headFor(deviceId)}}\n\n`);
    }
    return { results };
  });

  overNetwork('POST /api/sync/pull', (request): PulledChanges => {
    const { log, devices } = business(request.business);
    const { cursor, entities } = request.json<{ cursor: string | null; entities: string[] }>();
    const wanted = new Set(entities);
    // Pulling is what puts a device on the list, so one that has only pushed is not in it.
    devices.set(request.deviceId, new Date().toISOString());
    const changes: SyncChange[] = [];
    // The cursor counts the log entries already passed, and null becomes 0.
    let position = Number(cursor);
    // The page limit counts changes returned, not entries passed over. With a page of 2 and a log
    // of 5 whose first entry is the caller's own, the loop stops after entry 3, with cursor "3"
    // and more to come.
    while (position < log.length && changes.length < options.pageSize) {
      const { change, deviceId, superseded, cleared } = log[position++]!;
      const gone = cleared || (superseded && !options.keepsHistory);
      const isOwn = deviceId === request.deviceId;
      if (!gone && (options.returnsOwn || !isOwn) && wanted.has(change.entity)) changes.push(change);
    }
    return { changes, cursor: String(position), has_more: position < log.length };
  });

  server.on('GET /api/sync/head', (request) => ({
    head: business(request.business).headFor(request.deviceId),
  }));

  // The stream route is not public, so the client needs the token issued here. Business and device
  // are in the path, where that route reads them.
  server.on('GET /api/sync/live', (request) => {
    const url = `${server.url}/streams/${request.business}/${request.deviceId}`;
    return { subscription: { url, token: server.issueToken(request.business) } };
  });
  server.on('GET /streams/:business/:device', ({ params, response }) => {
    const { streams } = business(params.business);
    // Sending the headers keeps the server from adding its JSON reply, and the response stays open
    // for later pushes.
    response.writeHead(200, { 'content-type': 'text/event-stream' }).write('data: {"ready":true}\n\n');
    streams.set(response, params.device!);
    // Without this, later pushes would go on writing to a closed response.
    response.on('close', () => streams.delete(response));
  });

  server.on('GET /api/sync/devices', (request) => {
    const { devices, syncRequestedAt } = business(request.business);
    const listed = [...devices.values()].map((last_synced_at) => ({ kind: 'till', last_synced_at }));
    return { devices: listed, sync_requested_at: syncRequestedAt };
  });
  server.on('POST /api/sync/request', (request) => {
    const kept = business(request.business);
    kept.syncRequestedAt = new Date().toISOString();
    return { sync_requested_at: kept.syncRequestedAt };
  });

  // Hands over the same lookup, so resets act on the very logs that pushes and pulls use.
  resetRoutes(server, business);
  return { options, business };
}

function resetRoutes(server: CloudServer, business: (name: string) => SyncedBusiness): void {
  // Reports on the devices that have pulled at least once. The one that ordered the reset counts
  // as applied from the start, the others once their receipt is in.
  function statusOf(kept: SyncedBusiness, id: string | undefined): CloudResetStatus {
    const reset = kept.resets.find(({ reset_id }) => reset_id === id);
    if (!reset) throw new Refusal(404, 'not_found');
    const devices = [...kept.devices].map(([device_id, last_seen_at]) => {
      const started_here = device_id === reset.orderedBy;
      const status = started_here || reset.receipts.has(device_id) ? 'applied' : 'waiting';
      return { device_id, name: started_here ? reset.device_name : null, started_here, last_seen_at, status };
    });
    return { reset_id: reset.reset_id, cloud: { remaining: 0, records_removed: reset.removed }, devices };
  }

  server.on('POST /api/sync/resets', (request) => {
    const kept = business(request.business);
    const reset = request.json<DataResetRequest>();
    // With `all`, every uuid of the entity matches. The count is of log entries, so three stored
    // edits of one record make three.
    const cleared = kept.log.filter(({ change }) =>
      reset.entities.some(
        ({ entity, all, uuids }) => entity === change.entity && (all || uuids.includes(change.entity_uuid)),
      ),
    );
    for (const stored of cleared) stored.cleared = true;
    kept.resets.push({ ...reset, orderedBy: request.deviceId, removed: cleared.length, receipts: new Map() });
    return statusOf(kept, reset.reset_id);
  });
  server.on('GET /api/sync/resets/:id', (request) => statusOf(business(request.business), request.params.id));
  // The path also fits the ":id" route above, and the newest match answers. It must therefore be
  // registered after that one, or "pending" would be looked up as a reset id.
  server.on('GET /api/sync/resets/pending', ({ business: name, deviceId }) => ({
    resets: business(name)
      .resets.filter(({ orderedBy, receipts }) => orderedBy !== deviceId && !receipts.has(deviceId))
      .map(({ reset_id, groups, user_name }) => ({ reset_id, groups, by: user_name })),
  }));
  server.on('POST /api/sync/resets/:id/ack', ({ business: name, deviceId, params, json }) => {
    const kept = business(name);
    // An unknown id stores nothing here, and `statusOf` then refuses it with 404. A repeated
    // receipt replaces the device's earlier one.
    kept.resets.find(({ reset_id }) => reset_id === params.id)?.receipts.set(deviceId, json());
    return statusOf(kept, params.id);
  });
}
