import { create } from 'zustand';

import type { BootstrapPayload } from '../../main/services/app/records.ts';
import { termIn } from '../../shared/business/labels.ts';
import type { ModuleKey } from '../../shared/business/modules.ts';
import type { BusinessTerm } from '../../shared/business/profiles/profile.ts';
import { loadLanguage } from '../../shared/i18n/catalogues.ts';
import type { MessageArguments, MessageKey } from '../../shared/i18n/keys.ts';
import { offerTestLanguages, primaryTag } from '../../shared/i18n/languages.ts';
import type { Translator } from '../../shared/i18n/translator.ts';
import { wordKey } from '../../shared/i18n/wordKey.ts';
import type { PermissionCode } from '../../shared/permissions/catalog.ts';
import { hasPermission } from '../../shared/permissions/hasPermission.ts';
import { SEES_COST } from '../../shared/permissions/seesCost.ts';
import type { AppSettings } from '../../shared/settings/settings.ts';
import type { SyncStatus } from '../../shared/sync/syncStatus.ts';
import type { SessionUser } from '../../shared/users/session.ts';
import { applyBareTheme, applyTheme } from '../theme/applyTheme.ts';
import { keepBeforeSignOut } from './beforeSignOut.ts';
import { call } from './calls.ts';
import { devicePush } from './devicePush.ts';
import { readDeviceTheme, rememberDeviceTheme, type ThemeChoice, withDeviceTheme } from './deviceTheme.ts';
import { configureFormatting } from './formatting.ts';
import { appKind, clientUpdateStatus, noteHostVersion } from './hostVersion.ts';
import { applyLanguage, refreshOverrides, uiLanguageFor } from './language.ts';
import { forgetUserNames } from './people.tsx';
import { readPreference, savePreference } from './preferences.ts';
import { errorCode, errorMessage, isPosError } from './refusals.ts';
import { fetchStartFont, rememberStartLanguage } from './startLanguage.ts';

/** The bootstrap payload, plus state that only this window has. */
type AppData = Partial<BootstrapPayload> & {
  /** True until the first bootstrap request succeeds or fails. */
  loading: boolean;
  error: string | null;
  errorCode: string | null;
  /** Unread notifications of the signed-in person. */
  unread: number;
  /** When this window first saw the person signed in, in milliseconds. */
  signedInAt: number | null;
  deviceTheme: ThemeChoice | null;
};

type AppActions = {
  applyBootstrap(payload: BootstrapPayload): void;
  load(): Promise<void>;
  setSync(status: SyncStatus): void;
  setUnread(count: number): void;
  /** Applies at once, even before sign-in, and is saved to the settings if the user has the permission. */
  setAppearance(patch: Partial<AppSettings['appearance']>): Promise<void>;
  logout(): Promise<void>;
  can(permission: PermissionCode): boolean;
  moduleOn(module: ModuleKey): boolean;
  /** The business type's term for a thing, in English. */
  term(key: BusinessTerm, fallback: string): string;
  termT(translator: Translator, key: BusinessTerm, fallback: string): string;
  /** A message about a sale, using this business's term for one. */
  saleT<Key extends MessageKey>(translator: Translator, key: Key, ...params: MessageArguments<Key>): string;
};

export type AppState = AppData & AppActions;

export const useApp = create<AppState>()((set, get) => ({
  loading: true,
  error: null,
  errorCode: null,
  unread: 0,
  signedInAt: null,
  deviceTheme: readDeviceTheme(),

  applyBootstrap(payload) {
    const held = get();
    // A linked till that was asleep or offline has not heard of the restore, and shows records of the earlier database.
    if (held.restored_at !== undefined && held.restored_at !== payload.restored_at) return location.reload();
    const settings = sameSettings(held.settings, withDeviceTheme(payload.settings, held.deviceTheme));
    const { session } = payload;
    if (session?.username) rememberUsername(session.username);
    const shown = onClockOf(payload.time_zone, settings);
    applyLanguage(shown, session);
    rememberStartLanguage(primaryTag(uiLanguageFor(settings)));
    applyLook(shown, payload.profile, payload.organization);
    const samePerson = session && session.id === held.session?.id;
    if (appKind() !== 'desktop') noteHostVersion(payload.version);
    set({
      ...payload,
      settings,
      update: appKind() === 'desktop' ? payload.update : clientUpdateStatus(),
      signedInAt: session ? (samePerson && held.signedInAt) || Date.now() : null,
      loading: false,
      error: null,
      errorCode: null,
    });
    if (session) devicePush()?.resume(session.id);
  },

  async load() {
    try {
      const wording = refreshOverrides();
      const font = fetchStartFont();
      const payload = await call('app.bootstrap');
      // `npm run dev` sets it.
      if (readPreference('zorvaline.test_languages')) offerTestLanguages();
      await Promise.all([loadLanguage(uiLanguageFor(payload.settings, payload.session)), wording, font]);
      get().applyBootstrap(payload);
    } catch (failure) {
      const code = errorCode(failure);
      const said = code.startsWith('lan_') || !isPosError(failure);
      const error = said ? errorMessage(failure) : 'The application could not start.';
      set({ loading: false, error, errorCode: code });
    }
  },

  setSync: (sync) => set({ sync }),
  setUnread: (unread) => set({ unread }),

  async setAppearance(patch) {
    if (patch.theme) {
      rememberDeviceTheme(patch.theme);
      set({ deviceTheme: patch.theme });
    }
    const { settings, profile, organization, can } = get();
    if (!settings || !profile) {
      if (patch.theme) applyBareTheme(patch.theme);
      return;
    }
    const appearance = { ...settings.appearance, ...patch };
    const changed = { ...settings, appearance };
    applyLook(onClockOf(get().time_zone, changed), profile, organization);
    set({ settings: changed });
    if (can('settings.manage')) await call('settings.update', { appearance }).catch(() => {});
  },

  async logout() {
    await devicePush()?.signingOut();
    await call('auth.logout');
    signedOut();
    void readSignInPeople();
  },

  can(permission) {
    const { session } = get();
    return !!session && hasPermission(session.permissions, permission, session.is_super_admin);
  },
  moduleOn: (module) => get().modules?.[module] === true,
  term: (key, fallback) => get().profile?.terminology[key] ?? fallback,
  termT: (translator, key, fallback) => termIn(translator, key, get().term(key, fallback)),
  saleT(translator, key, ...params) {
    const own = `${key}__${wordKey(get().term('sale', 'Sale'))}`;
    return translator.has(own) ? translator.tk(own, params[0]) : translator.t(key, ...params);
  },
}));

/** Whether the person may know what goods cost. */
export const useSeesCost = (): boolean => useApp((app) => SEES_COST.some(app.can));

/** The stored settings. They are loaded before anybody can sign in. */
export function useSettings(): AppSettings {
  return useApp((app) => app.settings!);
}

/** Keeps the old object when nothing changed, so that nothing renders again. */
function sameSettings(held: AppSettings | undefined, next: AppSettings): AppSettings {
  return held && JSON.stringify(held) === JSON.stringify(next) ? held : next;
}

/** The settings as the window shows times by them: on the clock by which the services count days. */
function onClockOf(timeZone: string | undefined, settings: AppSettings): AppSettings {
  return { ...settings, timezone: timeZone ?? settings.timezone };
}

function applyLook(
  settings: AppSettings,
  profile: BootstrapPayload['profile'],
  organization?: BootstrapPayload['organization'],
): void {
  applyTheme(settings, profile, organization);
  configureFormatting(settings);
}

/** The sign-in screen offers the last username. */
function rememberUsername(username: string): void {
  savePreference('zorvaline.last_username', username);
}

/** Puts the window into its signed-out state. */
function signedOut(): void {
  useApp.setState({ session: null, signedInAt: null });
  const { settings, time_zone, profile, organization } = useApp.getState();
  forgetUserNames();
  const shown = settings && onClockOf(time_zone, settings);
  applyLanguage(shown, null);
  if (shown && profile) applyLook(shown, profile, organization);
}

/** Answers those who may sign in, unless they can't be read. */
async function readSignInPeople(): Promise<BootstrapPayload['users'] | undefined> {
  try {
    const { users, sign_in } = await call('app.bootstrap');
    if (!useApp.getState().session) useApp.setState({ users, sign_in });
    return users;
  } catch {
    // Keep the users that we have.
    return undefined;
  }
}

/** Takes over the session that the main process holds. Answers who was signed out here, if that leaves nobody. */
export async function followSession(): Promise<{ person: SessionUser; switchedOff: boolean } | null> {
  const { loading, session: held } = useApp.getState();
  const answer = loading ? null : await call('auth.session').catch(() => null);
  // A sign-in or sign-out in this window meanwhile knows better.
  if (!answer || useApp.getState().session?.id !== held?.id) return null;
  const { session } = answer;
  const isSame = (key: 'id' | 'branch_id' | 'outlet_id') => session?.[key] === held?.[key];
  const sameMode = answer.training === useApp.getState().training;
  if (isSame('id') && isSame('branch_id') && isSame('outlet_id') && sameMode) return null;
  // Whoever comes next starts afresh and not in the other person's page.
  if (held && !isSame('id')) {
    keepBeforeSignOut();
    signedOut();
  }
  if (session) await refreshBootstrap();
  if (session || !held) return null;
  const people = await readSignInPeople();
  return { person: held, switchedOff: people?.every(({ id }) => id !== held.id) ?? false };
}

/** Takes over what the main process holds after a change, once the texts of its language are there. */
export async function reloadBootstrap(): Promise<void> {
  const payload = await call('app.bootstrap');
  await loadLanguage(uiLanguageFor(payload.settings, payload.session));
  useApp.getState().applyBootstrap(payload);
}

let refreshTimer = 0;

/** Reloads the bootstrap payload, debounced. */
export function refreshBootstrapSoon(): void {
  window.clearTimeout(refreshTimer);
  refreshTimer = window.setTimeout(refreshBootstrap, 150);
}

async function refreshBootstrap(): Promise<void> {
  const person = () => useApp.getState().session?.id;
  const asked = person();
  try {
    const payload = await call('app.bootstrap');
    // If the user changed meanwhile, that sign-in or sign-out brought a newer payload.
    if (person() === asked) useApp.getState().applyBootstrap(payload);
  } catch {
    // Keep the current state.
  }
}

export function showAvatar(userId: number, avatar_path: string | null): void {
  useApp.setState(({ session, users }) => ({
    session: session?.id === userId ? { ...session, avatar_path } : session,
    users: users?.map((person) => (person.id === userId ? { ...person, avatar_path } : person)),
  }));
}

if (typeof window !== 'undefined' && typeof window.matchMedia === 'function') {
  const { deviceTheme } = useApp.getState();
  if (deviceTheme) applyBareTheme(deviceTheme);
  window.matchMedia('(prefers-color-scheme: dark)').addEventListener('change', () => {
    const { settings, time_zone, profile, organization, deviceTheme: chosen } = useApp.getState();
    if (settings && profile) {
      if (settings.appearance.theme === 'system')
        applyLook(onClockOf(time_zone, settings), profile, organization);
    } else if (chosen === 'system') applyBareTheme(chosen);
  });
}
