import type { CustomerDisplayState } from '../../shared/sales/customerDisplay.ts';
import type { SyncStatus } from '../../shared/sync/syncStatus.ts';
import type { UpdateStatus } from '../../shared/updates/updates.ts';
import type { PlatformStatus } from '../services/cloud/records.ts';
import type { DataResetEvent } from '../services/dataReset/records.ts';
import type { CountRunState } from '../services/inventory/counts/records.ts';
import type { LanStatus } from '../services/link/records.ts';
import type { PushSignal } from '../services/notifications/records.ts';
import type { WaiterPush } from '../services/waiters/pushes.ts';
import type { EventName } from './contract.ts';

/** A write on a channel, or the tables that a sync brought. */
export type DataChanged = {
  channel?: string;
  tables?: readonly string[];
  reason?: 'sync_applied' | 'lan_reconnected';
};

/** What changed in the kitchen. The lists hold ticket ids. */
export type KitchenChange = {
  order_id?: number;
  ticket_id?: number;
  status?: string;
  nudged?: number[];
  escalated?: number[];
  picked_up?: number[];
};

/** Something that the main process wants the person to know. */
export type MainNotification = {
  kind: string;
  title: string;
  body?: string;
  level?: 'info' | 'success' | 'warning' | 'error';
  /** People whom it names, beside those who hear of its kind. */
  user_ids?: readonly number[];
};

/**
 * What each event carries. An event of the contract can be broadcast and listened to once it has a line here.
 * Keep each to one line, so that additions from two branches merge.
 */
export type EventPayloads = {
  'event.countProgress': CountRunState;
  'event.dataChanged': DataChanged;
  'event.dataReset': DataResetEvent;
  'event.display': CustomerDisplayState;
  'event.displayFrame': Uint8Array<ArrayBuffer>;
  'event.kdsChanged': KitchenChange;
  'event.lanStatus': LanStatus;
  'event.noticesChanged': Record<string, never>;
  'event.notification': MainNotification;
  'event.ownWrite': { channel: string };
  'event.platformChanged': PlatformStatus;
  'event.push': PushSignal;
  'event.pushOpen': { route: string };
  'event.qrOrders': { added: number };
  /** From the confirmation of a restore on, and no longer active when it fails. */
  'event.restoring': { active: boolean };
  'event.sessionExpired': Record<string, never>;
  'event.syncStatus': SyncStatus;
  'event.updateRequested': { version?: string };
  'event.updateStatus': UpdateStatus;
  'event.waiter': WaiterPush;
  'event.webhookAttempted': Record<string, never>;
  'event.wooStatus': { connection_id: number };
};

export type TypedEvent = EventName & keyof EventPayloads;

/** Sends an event to the windows. */
export type Broadcast = <E extends TypedEvent>(event: E, payload: EventPayloads[E]) => void;
