import { DEFAULT_FONT, DEPTH_DEFAULT } from '../theme/defaults.ts';
import type { FontKey } from '../theme/fonts.ts';

/** The sections that describe one computer and never leave it. */

export type BackupSettings = Readonly<{
  enabled: boolean;
  hour: number;
  keep: number;
  /** Null is the program's own folder. */
  directory: string | null;
  cloud: boolean;
}>;

export type SyncSettings = Readonly<{
  enabled: boolean;
  /** Used only while no sync service is configured. */
  server_url: string | null;
  interval_minutes: number;
}>;

export const THEMES = ['light', 'dark', 'system'] as const;
export const DENSITIES = ['comfortable', 'compact'] as const;
export const PRESS_EFFECTS = ['off', 'ripple', 'wobble', 'pop'] as const;
export const SURFACE_STYLES = ['standard', 'glass'] as const;

export type AppearanceSettings = Readonly<{
  theme: (typeof THEMES)[number];
  density: (typeof DENSITIES)[number];
  touch_mode: boolean;
  animations: boolean;
  press_effect: (typeof PRESS_EFFECTS)[number];
  show_shortcuts: boolean;
  font: FontKey;
  depth: number;
  style: (typeof SURFACE_STYLES)[number];
}>;

export type SoundSettings = Readonly<{
  enabled: boolean;
  volume: number;
  /** Switches by cue; a cue that is not listed sounds. */
  cues: Readonly<Record<string, boolean>>;
  /** A pack that this version doesn't know sounds like "classic". */
  pack: string;
}>;

export const UPDATE_CHANNELS = ['stable', 'beta'] as const;
export type UpdateChannel = (typeof UPDATE_CHANNELS)[number];

export const DEFAULT_BACKUP_SETTINGS: BackupSettings = {
  enabled: true,
  hour: 22,
  keep: 30,
  directory: null,
  cloud: true,
};

export const DEFAULT_SYNC_SETTINGS: SyncSettings = { enabled: true, server_url: null, interval_minutes: 10 };

export const DEFAULT_APPEARANCE: AppearanceSettings = {
  theme: 'system',
  density: 'comfortable',
  touch_mode: false,
  animations: true,
  press_effect: 'off',
  show_shortcuts: true,
  font: DEFAULT_FONT,
  depth: DEPTH_DEFAULT,
  style: 'standard',
};

export const DEFAULT_SOUND: SoundSettings = { enabled: true, volume: 60, cues: {}, pack: 'classic' };
