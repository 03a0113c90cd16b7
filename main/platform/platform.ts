import { AsyncLocalStorage } from 'node:async_hooks';

import type { MessageDescriptor } from '../../shared/i18n/descriptor.ts';
import { english } from '../../shared/i18n/english.ts';
import type { Broadcast } from '../ipc/events.ts';
import type {
  BiometricStatus,
  FileActionResult,
  PrinterReachability,
  SavedFileResult,
  SystemPrinter,
} from './records.ts';

/**
 * What services may ask of the computer that they run on. They get the adapter in force from `platform()`
 * and know nothing of windows, dialogs or the operating system beyond it.
 */
export interface PlatformAdapter {
  /** "desktop" here; a host that serves the screens to browsers is "web". */
  readonly name: string;
  readonly version: string;
  readonly isPackaged: boolean;
  supports(capability: Capability): boolean;
  readonly paths: PlatformPaths;
  readonly log: PlatformLog;
  /** Seals a small secret for this user on this computer. */
  protect(text: string): Uint8Array;
  /** Fails when the bytes can't be unsealed: callers then treat the secret as missing. */
  unprotect(bytes: Uint8Array): string;
  deviceId(): string;
  deviceName(): string;
  broadcast: Broadcast;
  openExternal(url: string): Promise<void>;
  chooseDirectory(): Promise<string | null>;
  chooseFile(request: ChooseFileRequest): Promise<string | null>;
  revealFile(path: string): Promise<FileActionResult>;
  openFile(path: string): Promise<FileActionResult>;
  saveFile(request: SaveFileRequest): Promise<SavedFileResult>;
  confirm(request: ConfirmRequest): Promise<boolean>;
  print(request: HostPrintRequest): Promise<PrintOutcome>;
  /** Gets ready to print at once, and stays so. Call it again now and then: it repairs what has stopped. */
  preparePrinting(): Promise<void>;
  openCashDrawer(profile: HostPrinter): Promise<PrintOutcome>;
  sendRawToPrinter(profile: HostPrinter, bytes: Uint8Array): Promise<PrintOutcome>;
  probePrinter(profile: HostPrinter | null): Promise<PrinterReachability>;
  renderPdf(html: string): Promise<Uint8Array>;
  listSystemPrinters(): Promise<SystemPrinter[]>;
  /** Starts the program again once this process has ended, and ends it: shut the context down first. */
  restart(): void;
  readonly biometric: {
    status(): Promise<BiometricStatus>;
    verify(reason: Words): Promise<boolean>;
  };
}

export type Capability =
  | 'auto-update'
  | 'secure-storage'
  | 'render-pdf'
  | 'print'
  | 'choose-file'
  | 'choose-directory'
  | 'reveal-file';

/** Absolute paths; whoever writes into a folder first makes it. */
export interface PlatformPaths {
  userData: string;
  data: string;
  backups: string;
  uploads: string;
  logs: string;
  database: string;
}

export interface PlatformLog {
  info(message: string, detail?: unknown): void;
  warn(message: string, detail?: unknown): void;
  error(message: string, detail?: unknown): void;
}

/** A text of the catalogue is said in the language of whoever is asked, on a linked till too. */
type Words = string | MessageDescriptor;

export interface ChooseFileRequest {
  title?: Words;
  extensionLabel: Words;
  /** Without the dot. */
  extensions: string[];
}

export interface SaveFileRequest {
  title?: Words;
  suggestedName: string;
  /** Nothing is saved when reading them fails. */
  contents: string | Uint8Array | AsyncIterable<Uint8Array>;
  /** For a host that offers the file as a download. */
  mimeType?: string;
}

export interface ConfirmRequest {
  title: Words;
  message: Words;
  detail?: Words;
  confirmLabel: Words;
  /** "Cancel" when left out. */
  cancelLabel?: Words;
}

/** The columns of a printer profile that printing itself reads. */
export interface HostPrinter {
  name: string;
  kind: string;
  connection: string | null;
  address: string | null;
  label_language?: string | null;
  dpi?: number | null;
  paper_width?: number | null;
  print_left_mm?: number | null;
  print_width_mm?: number | null;
  /** The computer that it is attached to. */
  device_id?: string | null;
  device_name?: string | null;
}

export interface HostPrintRequest {
  html: string;
  title?: string;
  profile?: HostPrinter | null;
  copies?: number;
  dpi?: number;
  /** For a network printer: the commands that end its roll after each copy. */
  ending?: (isLastCopy: boolean) => Uint8Array;
}

export interface PrintOutcome {
  ok: boolean;
  message: string;
  /** Where it isn't known whether the paper came out. */
  unconfirmed?: boolean;
  /** How many copies came out before one failed. */
  printed?: number;
  /** Given by a host that leaves printing to the screen's own dialog. */
  html?: string;
}

/** The words for a missing capability that the person is told about. */
export const UNSUPPORTED_MESSAGE = {
  'reveal-file': english('errors.unavailable.reveal_file'),
} as const;

let processWide: PlatformAdapter | undefined;
const scoped = new AsyncLocalStorage<PlatformAdapter>();

export function setPlatform(adapter: PlatformAdapter): void {
  processWide = adapter;
}

/** Puts `adapter` in force for `work` and everything that it starts, across all its waits, and for nothing else. */
export function runWithPlatform<T>(adapter: PlatformAdapter, work: () => T): T {
  return scoped.run(adapter, work);
}

export function platform(): PlatformAdapter {
  const adapter = scoped.getStore() ?? processWide;
  if (!adapter) throw new Error('No platform adapter has been installed for this process.');
  return adapter;
}
