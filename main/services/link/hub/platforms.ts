import { rmSync } from 'node:fs';
import { mkdtemp, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

import { msg } from '../../../../shared/i18n/descriptor.ts';
import { english } from '../../../../shared/i18n/english.ts';
import { uploadName } from '../../../../shared/uploadNames.ts';
import { AppError } from '../../../errors.ts';
import { whenRequestEnds } from '../../../ipc/request.ts';
import type { Capability, HostPrinter, PlatformAdapter, PrintOutcome } from '../../../platform/platform.ts';
import type { FileChunks } from '../transport/crypto.ts';
import { MAX_FILE_IN_MESSAGE } from '../transport/wire.ts';
import type { Device } from './devices.ts';
import type { LiveTill } from './liveTill.ts';

/** The platform adapters of a main till: one for its own windows and jobs, and one for each linked till's request. */

type Hub = {
  readonly base: PlatformAdapter;
  broadcast(channel: string, payload: unknown, cause?: number): void;
  connectionFor(deviceId: string): LiveTill | undefined;
  offer<T>(ref: number, file: FileChunks, work: (name: string) => Promise<T>): Promise<T>;
};

type Printing = Pick<PlatformAdapter, 'print' | 'openCashDrawer' | 'sendRawToPrinter' | 'probePrinter'>;

const SLICE_BYTES = 256 * 1024;
/** After a break a till's first request comes before its connection is back. */
const BACK_AGAIN_MS = 1000;

const MAIN_TILL_CAPABILITIES: readonly Capability[] = ['secure-storage', 'render-pdf', 'auto-update'];

/**
 * This computer's adapter, whose events and printouts also reach the linked tills while there is a hub. It looks the
 * hub up each time, because timers keep the adapter that they were started with.
 */
export function wrapForHub(base: PlatformAdapter, currentHub: () => Hub | null): PlatformAdapter {
  function printers(): Printing {
    const hub = currentHub();
    return hub ? printing(hub, base.deviceId()) : base;
  }
  return extend(base, {
    broadcast(event, payload) {
      base.broadcast(event, payload);
      currentHub()?.broadcast(event, payload);
    },
    print: (request) => printers().print(request),
    openCashDrawer: (profile) => printers().openCashDrawer(profile),
    sendRawToPrinter: (profile, bytes) => printers().sendRawToPrinter(profile, bytes),
    probePrinter: (profile) => printers().probePrinter(profile),
  });
}

/** Identity, dialogs, files and attached printers are the linked till's; sealing and PDFs stay the main till's. */
export function platformFor(hub: Hub, device: Device, till: LiveTill | undefined): PlatformAdapter {
  const { base } = hub;
  const offline = () => english('errors.lan.till_offline', { name: device.name });
  function connected(): LiveTill {
    if (!till) throw new AppError('unavailable', msg('errors.lan.till_offline', { name: device.name }));
    return till;
  }
  return extend(base, {
    ...printing(hub, device.device_id),
    supports: (capability) =>
      MAIN_TILL_CAPABILITIES.includes(capability)
        ? base.supports(capability)
        : (till?.capabilities.includes(capability) ?? false),
    broadcast(event, payload) {
      base.broadcast(event, payload);
      hub.broadcast(event, payload, device.id);
    },
    deviceId: () => device.device_id,
    deviceName: () => device.name,
    openExternal: async (url) => till?.call('openExternal', url),
    revealFile: async (path) => till?.call('revealFile', path) ?? { ok: false, message: offline() },
    openFile: async (path) => till?.call('openFile', path) ?? { ok: false, message: offline() },
    chooseDirectory: async () => till?.call('chooseDirectory') ?? null,
    async chooseFile(request) {
      const chosen = await connected().call<ChosenFile | null>('chooseFile', request);
      return chosen && keepForRequest(chosen);
    },
    async saveFile({ contents, ...request }) {
      const file = typeof contents === 'string' ? Buffer.from(contents) : contents;
      if (file instanceof Uint8Array && file.length <= MAX_FILE_IN_MESSAGE)
        return connected().call('saveFile', { ...request, contents: file });
      const chunks = file instanceof Uint8Array ? slices(file) : file;
      return hub.offer(device.id, chunks, (name) => connected().call('saveFile', request, name));
    },
    confirm: async (request) => connected().call('confirm', request),
    listSystemPrinters: async () => till?.call('listSystemPrinters') ?? [],
    restart: () => void till?.call('restart').catch(() => {}),
    biometric: {
      status: async () =>
        till?.call('biometric.status') ?? {
          available: false,
          method: 'none',
          label: english('errors.unavailable.not_available'),
          reason: offline(),
        },
      verify: async (reason) => (await till?.call('biometric.verify', reason)) === true,
    },
  });
}

/** Sealed in one piece, a large file would hold up the till. */
function* slices(file: Uint8Array): Generator<Uint8Array> {
  for (let at = 0; at < file.length; at += SLICE_BYTES) yield file.subarray(at, at + SLICE_BYTES);
}

function extend(adapter: PlatformAdapter, replaced: Partial<PlatformAdapter>): PlatformAdapter {
  return Object.assign(Object.create(adapter), replaced);
}

/** The device id of the till that drives a printer. */
function printerHost(profile: HostPrinter | null | undefined, requester: string, mainTill: string): string {
  if (profile?.connection === 'network') return mainTill;
  return profile?.connection === 'preview' ? requester : profile?.device_id || requester;
}

/** A printer whose till is away fails like any printer that can't be reached: nothing is thrown. */
function printing(hub: Hub, requester: string): Printing {
  const { base } = hub;
  async function onPrinterHost<Result>(
    profile: HostPrinter | null | undefined,
    [method, ...args]: [keyof Printing, ...unknown[]],
    here: () => Promise<Result>,
    missing: (name: string, lost?: Error) => Result | Promise<Result>,
  ): Promise<Result> {
    const host = printerHost(profile, requester, base.deviceId());
    if (host === base.deviceId()) return here();
    const name = profile?.device_name || english('settings.lan.that_till');
    const till = hub.connectionFor(host);
    if (!till) return missing(name);
    return till
      .call<Result>(method, ...args)
      .catch((error: Error) => missing(`${name} (${error.message || 'no answer'})`, error));
  }
  const notPrinted = (name: string) => ({
    ok: false,
    message: english('errors.lan.printer_till_offline', { name }),
  });

  return {
    print: (request) =>
      onPrinterHost(
        request.profile,
        ['print', request],
        () => base.print(request),
        (name, lost) => {
          if (!lost || lost instanceof AppError) return notPrinted(name);
          // A till that loses its connection goes on printing what it has got.
          const printer = request.profile?.name ?? name;
          const message = english('errors.print_problem.unconfirmed', { printer });
          return { ok: false, unconfirmed: true, message };
        },
      ),
    openCashDrawer(profile) {
      const open = (missing: (name: string) => PrintOutcome | Promise<PrintOutcome>) =>
        onPrinterHost(profile, ['openCashDrawer', profile], () => base.openCashDrawer(profile), missing);
      return open(async () => {
        await wait(BACK_AGAIN_MS, undefined, { ref: false });
        return open(notPrinted);
      });
    },
    sendRawToPrinter: (profile, bytes) =>
      onPrinterHost(
        profile,
        ['sendRawToPrinter', profile, bytes],
        () => base.sendRawToPrinter(profile, bytes),
        notPrinted,
      ),
    probePrinter: (profile) =>
      onPrinterHost(
        profile,
        ['probePrinter', profile],
        () => base.probePrinter(profile),
        (name) => ({
          ok: false,
          code: 'unreachable',
          message: english('errors.lan.till_offline', { name }),
          address: null,
        }),
      ),
  };
}

type ChosenFile = { name: string; data: Uint8Array };

/** Services expect a path. The copy lies in a folder that only this user can read, until the request ends. */
async function keepForRequest({ name, data }: ChosenFile): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'zorvaline-lan-'));
  whenRequestEnds(() => rmSync(folder, { recursive: true, force: true }));
  const path = join(folder, `${Date.now()}-${uploadName(name).replace(/[^\p{L}\p{N} ._-]/gu, '_')}`);
  await writeFile(path, data);
  return path;
}
