import type { BusinessType } from '../../../shared/business/businessTypes.ts';
import type { AllModuleSwitches, ModuleKey } from '../../../shared/business/modules.ts';
import type { BusinessFamily, BusinessProfile } from '../../../shared/business/profiles/profile.ts';
import type { CustomerDisplayState } from '../../../shared/sales/customerDisplay.ts';
import type { AppSettings } from '../../../shared/settings/settings.ts';
import type { SignInDesign } from '../../../shared/signIn/design.ts';
import type { SyncStatus } from '../../../shared/sync/syncStatus.ts';
import type { UpdateStatus } from '../../../shared/updates/updates.ts';
import type { SessionUser } from '../../../shared/users/session.ts';
import type { Tables } from '../../db/tables.ts';
import type { FileActionResult, SavedFileResult } from '../../platform/records.ts';
import type { LanStatus } from '../link/records.ts';

/** What the channels of the program itself answer. */
export interface AppAnswers {
  'app.bootstrap': BootstrapPayload;
  'app.version': { version: string; host: string; shell: string | null; runtime: string };
  'app.openExternal': { ok: true };
  'app.selectDirectory': { path: string | null; supported: boolean };
  'app.selectImage': { path: string | null; supported: boolean; cancelled?: true };
  'app.storeImage': { path: string; supported: true };
  'app.revealFile': FileActionResult;
  'app.openFile': FileActionResult;
  'app.exportLogs': SavedFileResult;

  'business.unfinishedWork': OpenWork[];
  'settings.storeSignInMedia': StoredMedia;
  'carts.keep': { ok: true };
  'carts.left': Record<string, string>;
  'carts.partPayments': number;
  'display.push': { ok: true };
  'display.current': CustomerDisplayState;
  'display.storeMedia': StoredMedia;
  'display.open': { opened: boolean };
}

export type StoredMedia = { path: string; kind: 'image' | 'video'; name: string };

/** Everything that a window needs to draw itself, before and after somebody signs in. */
export type BootstrapPayload = {
  version: string;
  platform: string;
  device_id: string;
  onboarded: boolean;
  settings: AppSettings;
  /** By which the services count days, also before the business has named its own. */
  time_zone: string;
  profile: BusinessProfile;
  modules: Readonly<AllModuleSwitches>;
  business: { inUse: BusinessType[]; active: BusinessType[] };
  session: SessionUser | null;
  /** The signed-in person is in practice mode: their sales are rolled back. */
  training: boolean;
  organization: Tables['organizations'] | null;
  branches: Tables['branches'][];
  /** In which the asking computer stands; null while nobody has said it. */
  computer_branch: number | null;
  users: BootstrapPerson[];
  payment_methods: Tables['payment_methods'][];
  tax_rates: Tables['tax_rates'][];
  /** Whether the sample data can still be offered. */
  needs_demo: boolean;
  update: UpdateStatus;
  sync: SyncStatus;
  is_packaged: boolean;
  /** Changes when another database takes the place of this one, by a restore or a link: an id may mean another record. */
  restored_at: string | null;
  /** When this computer was last used, while its clock says an earlier time. */
  clock_fell_back_from: string | null;
  /** The six digits under which the cloud service knows the business. */
  org_code: string | null;
  sign_in: SignInDesign;
  /** Only on a linked till. */
  lan?: LanStatus;
  /** Only at the start of a window. */
  business_types?: readonly { type: BusinessType; label: string; family: BusinessFamily }[];
};

/** A person whom the sign-in screen offers. */
export type BootstrapPerson = Pick<Tables['users'], 'id' | 'full_name' | 'username' | 'avatar_path'> & {
  /** 1 when a PIN alone signs this person in. */
  has_pin: number;
};

/** Open records of a module, with what was paid on them and what is still owed. */
export type OpenWork = { module: ModuleKey; records: number; paid: number; owing: number };
