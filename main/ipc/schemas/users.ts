/*
 * Describes the input of the calls for signing in, two-step codes, biometrics, users, roles and
 * branches. Two sorts of credential schema are kept apart: typed for a secret that is being
 * presented, and newPassword and newPin for one that is being set. Stricter rules for new secrets
 * therefore don't stop anybody from signing in with an older one.
 */
import { z } from 'zod';

import { PERMISSION_CODES } from '../../../shared/permissions/catalog.ts';
import { RECORD_PAGES, type RecordPage } from '../../../shared/permissions/recordPages.ts';
import { customFieldValues, empty, id, languageCode, optionalId, shortText } from './parts.ts';

// Credentials are only compared, so one of the wrong length simply fails to match.
const typed = z.string().max(200);
/**
 * The field may be missing, null or empty; only its length is limited.
 */
const optionalText = (longest: number) => z.string().max(longest).nullish();

/**
 * Spaces count and are kept, since nothing is trimmed.
 */
const newPassword = z.string().min(6, 'Password must be at least 6 characters').max(100);
/**
 * A PIN stays text, so leading zeros survive: "0042" is a valid one and isn't the same as "42".
 */
const newPin = z.string().regex(/^\d{4,8}$/, 'PIN must be 4 to 8 digits');
const person = z.object({ user_id: id });
/**
 * May be missing or null, so the receiver can't count on a value.
 */
const current = typed.nullish();

/**
 * Trimming comes first, so " ab " counts as two characters and is refused. The pattern also
 * accepts an empty text, which leaves the length message as the only one for an empty field. The
 * waiter accounts use this rule too.
 */
export const username = () =>
  z
    .string()
    .trim()
    .min(3, 'Username must be at least 3 characters')
    .max(60)
    .regex(/^[A-Za-z0-9._-]*$/, 'Use letters, numbers, dots, dashes or underscores');

/**
 * At least one role is required on every save, even when only another field changes. The id,
 * password and PIN may be left out.
 */
const userInput = () =>
  z.object({
    id: optionalId,
    username: username(),
    full_name: shortText,
    email: optionalText(160),
    phone: optionalText(40),
    /** None follows the business; without the field it stays as it was. */
    language: languageCode.nullish(),
    password: newPassword.nullish(),
    pin: newPin.nullish(),
    role_codes: z.array(z.string().max(60)).min(1, 'Assign at least one role'),
    branch_ids: z.array(id).optional(),
    is_active: z.boolean().optional(),
    custom_fields: customFieldValues.optional(),
  });

/**
 * The entries are functions, and several return the shared person or empty schema. For
 * othersRecords, the pages come from the keys of RECORD_PAGES, so a new page is accepted as soon
 * as it is listed there. The cast is needed because Object.keys returns plain strings.
 */
export const userSchemas = {
  'auth.session': () => empty,
  'auth.loginPassword': () => z.object({ username: typed, password: typed, code: optionalText(40) }),
  'auth.loginPin': () => z.object({ pin: typed, user_id: optionalId, username: typed.nullish() }),
  'auth.loginBiometric': () => person,
  'auth.logout': () => empty,
  'auth.switchBranch': () => z.object({ branch_id: id, stands_here: z.boolean().optional() }),
  'auth.switchOutlet': () => z.object({ outlet_id: optionalId }),
  'auth.authorize': () =>
    z.object({
      permission: z.enum(PERMISSION_CODES),
      username: typed.nullish(),
      password: typed.nullish(),
      pin: typed.nullish(),
    }),
  'auth.changePassword': () => z.object({ current, password: newPassword }),
  'auth.changePin': () => z.object({ current, pin: newPin }),

  'twoStep.status': () => empty,
  'twoStep.begin': () => z.object({ password: typed }),
  'twoStep.confirm': () => z.object({ code: z.string().max(40) }),
  'twoStep.turnOff': () => z.object({ code: z.string().max(40) }),

  'biometrics.status': () => empty,
  'biometrics.enroll': () => z.object({ password: typed }),
  'biometrics.remove': () => z.object({ id }),
  'biometrics.forUser': () => person,

  'users.list': () => empty,
  'users.directory': () => empty,
  'users.names': () => empty,
  'users.othersRecords': () =>
    z.object({ page: z.enum(Object.keys(RECORD_PAGES) as RecordPage[]), ids: z.array(id).max(5000) }),
  'users.signIns': () => person,
  'users.save': userInput,
  'users.setPin': () => z.object({ user_id: id, pin: newPin }),
  'users.setPassword': () => z.object({ user_id: id, password: newPassword }),
  'users.setActive': () => z.object({ user_id: id, active: z.boolean() }),
  'users.resetTwoStep': () => person,
  'users.setAvatar': () =>
    // The service checks the picture's size, and names the limit in its message.
    z.object({ user_id: optionalId, image: z.string().nullish(), style: optionalText(40) }),

  'roles.list': () => empty,
  'roles.save': () =>
    z.object({
      id: optionalId,
      code: optionalText(60),
      name: z.string().max(120),
      description: optionalText(500),
      permissions: z.array(z.string().max(80)).max(1000),
    }),
  'roles.delete': () => z.object({ id }),
  'permissions.list': () => empty,
  'branches.list': () => empty,
  'branches.save': () =>
    z.object({
      id: optionalId,
      code: z.string().max(20),
      name: z.string().max(120),
      address: optionalText(500),
      phone: optionalText(40),
      is_active: z.boolean().optional(),
      custom_fields: customFieldValues.optional(),
    }),
};
