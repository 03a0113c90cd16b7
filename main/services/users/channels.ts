/*
 * Ties the channels for sessions, people, roles and branches to the services that do the work, and
 * names the permission for those that need one. What is registered with "handle" gets the app's
 * context and can change the session; what goes through "serve" gets a service context only. The
 * small wrappers at the end hold the order that several channels share: prove and then start a
 * session, or change, refresh the session and then read.
 */
import { PERMISSIONS } from '../../../shared/permissions/catalog.ts';
import type { ServiceContext } from '../../context.ts';
import type { AppContext } from '../../host/context.ts';
import { after, handle, serve } from '../../ipc/registry.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { maySee } from '../../may.ts';
import { takeUnusedShiftAlong } from '../cash/drawer.ts';
import { qrDataUrl } from '../documents/qr.ts';
import { freeTablesOfClosedAccounts } from '../waiters/assignments.ts';
import { signedOutOfApp } from '../waiters/presence.ts';
import { setAvatar } from './avatars.ts';
import {
  biometricsStatus,
  enroll,
  enrollmentsFor,
  loginWithBiometrics,
  removeEnrollment,
} from './biometrics.ts';
import { listBranches, saveBranch } from './branches.ts';
import {
  changeOwnSecret,
  directory,
  isPinTaken,
  listUsers,
  names,
  saveUser,
  setUserActive,
  setUserPassword,
  setUserPin,
} from './people.ts';
import { deleteRole, listRoles, saveRole } from './roles.ts';
import { endSession, readSession, startSession, switchBranch, switchOutlet } from './session.ts';
import { loginWithPassword, loginWithPin, signInHistory } from './signIn.ts';
import { authorize } from './supervisors.ts';
import { beginTwoStep, confirmTwoStep, resetTwoStep, turnOffTwoStep, twoStepStatus } from './twoStep.ts';
import { othersRecords } from './visibility.ts';

/**
 * For what has to work while nobody is signed in, such as the sign-in channels themselves.
 */
const anybody = { public: true } as const;
const manage = { permission: 'users.manage' } as const;

export function registerAuthHandlers(): void {
  handle('auth.session', anybody, readSession);
  handle('auth.loginPassword', anybody, signsIn(loginWithPassword));
  handle('auth.loginPin', anybody, signsIn(loginWithPin));
  handle('auth.loginBiometric', anybody, signsIn(loginWithBiometrics));
  handle('auth.logout', anybody, (ctx) => {
    // Comes before endSession, while the session still tells whose it is. Signing out without a
    // session has nobody to report.
    if (ctx.session) signedOutOfApp(ctx.serviceContext(), ctx.session.id);
    return endSession(ctx);
  });
  handle('auth.switchBranch', {}, (app, input) => {
    // Kept from before the switch, because the shift is taken along from the branch that is being
    // left. The switch itself comes first, so that a refused one leaves the shift where it was.
    const before = app.serviceContext();
    const bootstrap = switchBranch(app, input);
    takeUnusedShiftAlong(before, input.branch_id);
    return bootstrap;
  });
  handle('auth.switchOutlet', {}, switchOutlet);
  serve('auth.authorize', {}, authorize);
  serve('auth.changePassword', {}, done(changeOwnSecret));
  serve('auth.changePin', {}, async (ctx, input) => {
    // A wrong current secret throws here, before anything about the new PIN is looked up. A PIN
    // that somebody else has too is still saved, and at most reported.
    await changeOwnSecret(ctx, input);
    // Anybody else could find out others' PINs that way.
    const pin_taken = maySee(ctx, 'users.manage') && (await isPinTaken(ctx, input.pin, ctx.user!.id));
    return { ok: true as const, pin_taken };
  });

  serve('twoStep.status', {}, twoStepStatus);
  serve('twoStep.begin', {}, async (ctx, { password }) => {
    const begun = await beginTwoStep(ctx, password);
    // The service answers with a plain uri; the picture for scanning is added only here.
    return { ...begun, qr: qrDataUrl(begun.uri, 200) };
  });
  serve('twoStep.confirm', {}, confirmTwoStep);
  serve('twoStep.turnOff', {}, turnOffTwoStep);

  handle('biometrics.status', anybody, biometricsStatus);
  serve('biometrics.enroll', {}, enroll);
  serve('biometrics.remove', {}, done(removeEnrollment));
  serve('biometrics.forUser', manage, enrollmentsFor);

  serve('users.list', manage, listUsers);
  serve('users.directory', {}, directory);
  serve('users.names', {}, names);
  serve('users.othersRecords', {}, othersRecords);
  serve('users.signIns', manage, signInHistory);
  handle('users.save', manage, async (app, input) => {
    const ctx = app.serviceContext();
    const id = saveUser(ctx, input);
    // A save can also switch an account off, so tables are freed here just as in switchAccount.
    freeTablesOfClosedAccounts(ctx);
    // The person saved may be the one who is signed in, and their session has to follow.
    app.refreshSessionFromDb();
    // Asked after the save, with the person's own id, so that the answer is about other people. A
    // save without a PIN skips the question.
    const pin_taken = Boolean(input.pin) && (await isPinTaken(ctx, input.pin!, id));
    return { id, pin_taken, users: listUsers(ctx) };
  });
  serve('users.setPin', manage, async (ctx, input) => {
    setUserPin(ctx, input);
    return { ok: true as const, pin_taken: await isPinTaken(ctx, input.pin, input.user_id) };
  });
  serve('users.setPassword', manage, done(setUserPassword));
  handle('users.setActive', manage, changesRights(switchAccount, listUsers));
  serve('users.resetTwoStep', manage, after(resetTwoStep, listUsers));
  handle('users.setAvatar', {}, (ctx, input) => {
    const change = setAvatar(ctx.serviceContext(), input);
    // Somebody else's picture leaves the session as it is.
    if (change.user_id === ctx.session?.id) ctx.refreshSessionFromDb();
    return change;
  });

  serve('roles.list', manage, listRoles);
  handle('roles.save', manage, changesRights(saveRole, listRoles));
  serve('roles.delete', manage, after(deleteRole, listRoles));
  serve('permissions.list', manage, () => PERMISSIONS);
  serve('branches.list', {}, listBranches);
  // Needs the permission and the module. The id that saveBranch returns is dropped, and the caller
  // gets the fresh list instead.
  handle(
    'branches.save',
    { permission: 'settings.branches', module: 'multi_branch' },
    changesRights(saveBranch, listBranches),
  );
}

/**
 * Joins both steps into one change that changesRights can wrap. If setUserActive refuses, no table
 * is freed.
 */
function switchAccount(ctx: ServiceContext, input: ChannelData<'users.setActive'>): void {
  setUserActive(ctx, input);
  freeTablesOfClosedAccounts(ctx);
}

/**
 * Each way of signing in only has to prove the person and hand back what startSession takes. When
 * the proof throws, no session starts and the present one stays untouched.
 */
function signsIn<Data>(
  prove: (ctx: ServiceContext, data: Data) => Promise<Parameters<typeof startSession>[1]>,
) {
  return async (ctx: AppContext, data: Data) => {
    const user = await prove(ctx.serviceContext(), data);
    // A session that ended without a sign-out must not leave the next one in practice mode.
    ctx.setTraining(user.id, false);
    return startSession(ctx, user);
  };
}

/** Whoever is signed in goes on with the rights that they have from now on. */
function changesRights<Data, Answer>(
  change: (ctx: ServiceContext, data: Data) => unknown,
  read: (ctx: ServiceContext) => Answer,
) {
  return (ctx: AppContext, data: Data): Answer => {
    // Not awaited, so a change passed in here must finish before it returns; an asynchronous one
    // would still be running when the session is refreshed.
    change(ctx.serviceContext(), data);
    ctx.refreshSessionFromDb();
    // Asks for a new service context, since the first one was made before the refresh.
    return read(ctx.serviceContext());
  };
}

/**
 * For services whose result the caller does not need. It awaits, so it takes synchronous and
 * asynchronous ones alike, and failure shows only as a thrown error.
 */
function done<Data>(change: (ctx: ServiceContext, data: Data) => unknown) {
  return async (ctx: ServiceContext, data: Data): Promise<{ ok: true }> => {
    await change(ctx, data);
    return { ok: true };
  };
}
