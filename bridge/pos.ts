/** What a page may see of the main process: the global `pos` of every page of the program. */
export interface PosBridge {
  /** Answers the request's data, or fails with a `PosFailure`. */
  invoke(channel: string, payload?: unknown): Promise<unknown>;
  /** Subscribes to an event of the main process, and answers the function that ends it. */
  on(event: string, listener: (payload: unknown) => void): () => void;
  /** "win32", "darwin" or "linux". */
  readonly platform: string;
  /** The colours of the window's frame, each "#" and six hexadecimal digits. */
  chrome(colours: { background: string; symbols: string }): void;
  /** The window over the whole screen, or back. Absent in a browser, where the page's own full screen serves. */
  setFullScreen?(on: boolean): void;
  /** Closes this window. The browser ignores `window.close()` in a window that no script opened. */
  closeWindow?(): void;
  /** Absent where no desktop stands behind the page. */
  help?(entry: HelpEntry): void;
  /** Absent on a desktop, whose books are its own anyway. */
  readonly offline?: OfflineCopy;
  /** Only a phone's app can register itself for push notifications. */
  readonly devicePush?: DevicePush;
}

export type DevicePush = Record<'state' | 'enable' | 'disable', () => Promise<DevicePushState>>;

export type DevicePushState = {
  available: boolean;
  enabled: boolean;
  reason?: string | null;
  token?: string | null;
};

export type HelpEntry = 'reportProblem' | 'openLogFolder' | 'about';

/** A copy of the business that a browser keeps, to work on while its host can't be reached. */
export interface OfflineCopy {
  status(): Promise<{ available: boolean; enabled: boolean }>;
  enable(owner: { password: string; code?: string }): Promise<void>;
  disable(): Promise<void>;
  /** Saves a copy for recovery. */
  export(): Promise<void>;
}

/** Each channel is also a function of its group: "ai.proposals.approve" is `pos.ai['proposals.approve']`. */
export type PosChannels = Record<string, Record<string, (payload?: unknown) => Promise<unknown>>>;

/** A refusal as a page receives it: a plain record, never an error object. */
export interface PosFailure {
  name: 'PosError';
  code: string;
  message: string;
  details?: unknown;
  key?: string;
  params?: Record<string, unknown>;
}

/** What the page sends through its one binding. */
export type PageMessage =
  | { kind: 'invoke'; id: number; channel: string; payload: unknown }
  | { kind: 'chrome'; background: unknown; symbols: unknown }
  | { kind: 'external'; url: string }
  | { kind: 'help'; entry: HelpEntry }
  | { kind: 'fullScreen'; on: boolean | 'toggle' }
  | { kind: 'close' }
  | { kind: 'focus'; focused: boolean }
  | { kind: 'notice'; id: number; happened: 'clicked' | 'closed' };

/** What the main process hands to the page, as one JSON text. */
export type HostMessage =
  | { kind: 'answer'; id: number; ok: true; data: unknown; wrote?: true }
  | { kind: 'answer'; id: number; ok: false; error?: Omit<PosFailure, 'name'>; wrote?: true }
  | { kind: 'event'; event: string; payload: unknown }
  /** Bytes travel as base64 and arrive as a `Uint8Array`. */
  | { kind: 'bytes'; event: string; base64: string }
  | { kind: 'notice'; id: number; title: string; body: string; icon: string; stays: boolean };

export const SEND_BINDING = 'zorvalineSend';
export const RECEIVE_FUNCTION = 'zorvalineReceive';
