import type { MessageDescriptor } from '../../../shared/i18n/descriptor.ts';
import type { UpdateChannel } from '../../../shared/settings/device.ts';
import type { Tables } from '../../db/tables.ts';

/** What the channels of the link between tills answer. */
export interface LinkAnswers {
  'lan.status': LanOverview;
  'lan.setMode': LanOverview;
  'lan.discover': FoundHub[];
  'lan.startPairing': Pairing;
  'lan.cancelPairing': LanOverview;
  'lan.unlinkDevice': LanOverview;
  'lan.link': LanOverview;
  'lan.unlink': LanOverview;
  'lan.restart': { restarting: boolean };
}

/** Working alone, main till, linked till. */
export type LanMode = 'standalone' | 'server' | 'client';

export type LinkedTillStatus = {
  mode: 'client';
  connected: boolean;
  hub_name: string;
  address: string;
  problem: MessageDescriptor | null;
};

export type LanStatus =
  | { mode: 'standalone'; connected: false }
  | {
      mode: 'server';
      /** It is listening. */
      connected: boolean;
      devices: number;
      connected_devices: number;
      problem: MessageDescriptor | null;
    }
  | LinkedTillStatus;

export type Pairing = { code: string; expires_at: string };

export type PairedTill = Omit<Tables['lan_devices'], 'key_protected' | 'revoked_at'> & { connected: boolean };

export type FoundHub = { hub_id: string; name: string; address: string; port: number; version: string };

/** What a linked till keeps of its main till. */
export type LanLink = {
  address: string;
  port: number;
  hub_id: string;
  hub_name: string;
  /** This till's row among the main till's paired tills. */
  device_ref: number;
  linked_at: string;
  /** Where the main till gets its updates. Of another version, this till could not work. */
  update_channel?: UpdateChannel;
  /** Those whose answers got lost. */
  unanswered?: UnansweredRequest[];
};

/** `cart` is the idempotency key of the cart that it was to sell, hold or lay by. */
export type UnansweredRequest = { id: string; channel: string; cart?: string };

export type LanOverview = {
  /** The saved mode. `status` has the one that is running. */
  mode: LanMode;
  name: string;
  port: number;
  status: LanStatus;
  addresses: string[];
  devices: PairedTill[];
  /** Only for somebody who may manage the link. */
  pairing: Pairing | null;
  link: Pick<LanLink, 'address' | 'port' | 'hub_name' | 'linked_at'> | null;
  restart_required: boolean;
  /** Changes of this till that have not reached the cloud service yet. */
  unsynced: number;
};
