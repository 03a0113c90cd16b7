import type { AllModuleSwitches } from '../../../shared/business/modules.ts';
import type { PermissionCode, PermissionInfo } from '../../../shared/permissions/catalog.ts';
import type { SessionUser } from '../../../shared/users/session.ts';
import type { Tables } from '../../db/tables.ts';
import type { BiometricStatus } from '../../platform/records.ts';
import type { BootstrapPayload } from '../app/records.ts';

/** What the channels of signing in and of managing people answer. */
export interface UserAnswers {
  'auth.session': SessionState;
  'auth.loginPassword': BootstrapPayload;
  'auth.loginPin': BootstrapPayload;
  'auth.loginBiometric': BootstrapPayload;
  'auth.logout': { ok: true };
  'auth.switchBranch': BootstrapPayload;
  'auth.switchOutlet': BootstrapPayload;
  'auth.authorize': Authorization;
  'auth.changePassword': { ok: true };
  /** `pin_taken`: somebody else has the new PIN too. Told only to those who manage people. */
  'auth.changePin': { ok: true; pin_taken: boolean };

  /** Without a password nobody could sign in with a code. */
  'twoStep.status': { enabled: boolean; has_password: boolean };
  'twoStep.begin': { secret: string; uri: string; qr: string };
  'twoStep.confirm': { enabled: true };
  'twoStep.turnOff': { enabled: false };

  'biometrics.status': BiometricsStatus;
  'biometrics.enroll': Enrollment[];
  'biometrics.remove': { ok: true };
  'biometrics.forUser': Enrollment[];

  'users.list': UserListRow[];
  'users.directory': NamedPerson[];
  'users.names': NamedPerson[];
  'users.othersRecords': number[];
  'users.signIns': SignInEntry[];
  'users.save': { id: number; users: UserListRow[]; pin_taken: boolean };
  'users.setPin': { ok: true; pin_taken: boolean };
  'users.setPassword': { ok: true };
  'users.setActive': UserListRow[];
  'users.resetTwoStep': UserListRow[];
  'users.setAvatar': AvatarChange;

  'roles.list': RoleListRow[];
  'roles.save': RoleListRow[];
  'roles.delete': RoleListRow[];
  'permissions.list': readonly PermissionInfo[];
  'branches.list': BranchRow[];
  'branches.save': BranchRow[];
}

export type SessionState = {
  session: SessionUser | null;
  training: boolean;
  modules: Readonly<AllModuleSwitches>;
};

export type SignInMethod = 'password' | 'pin' | 'biometric';

/** A sign-in, or one that was refused. */
export type SignInEntry = {
  id: number;
  at: string;
  ok: boolean;
  method: SignInMethod | null;
  device: string | null;
  ip: string | null;
  reason: string | null;
};

/** The supervisor who let somebody else go on. */
export type Authorization = { id: number; full_name: string; permission: PermissionCode };

export type NamedPerson = { id: number; full_name: string };

export type UserListRow = Pick<
  Tables['users'],
  | 'id'
  | 'uuid'
  | 'username'
  | 'full_name'
  | 'email'
  | 'phone'
  | 'is_active'
  | 'last_login_at'
  | 'created_at'
  | 'updated_at'
  | 'last_login_method'
  | 'last_login_device'
  | 'last_login_ip'
  | 'last_seen_at'
  | 'avatar_path'
  | 'language'
> & {
  has_pin: number;
  has_password: number;
  has_two_step: number;
  /** Role codes, joined with commas. */
  roles: string;
  /** Branch ids, joined with commas; none means all of them. */
  branches: string;
};

export type RoleListRow = Tables['roles'] & { permissions: string[]; user_count: number };
export type BranchRow = Tables['branches'];
export type AvatarChange = { user_id: number; avatar_path: string | null };

export type Enrollment = Omit<Tables['biometric_enrollments'], 'user_id'>;

export type BiometricsStatus = {
  enabled: boolean;
  device: BiometricStatus;
  /** Who may sign in that way on this computer. */
  enrolled: { user_id: number; full_name: string }[];
  mine: Enrollment[];
  device_id: string;
};
