/** How a new computer carries on a business that already trades: from its online backups, or from an open till. */

export { BringInBusiness } from './BringInBusiness.tsx';
export { JoinBusiness } from './JoinBusiness.tsx';
export { useJoinWaiting } from './joinState.ts';
export { KEY_INPUT, LockedDevices, lockedDevices } from './LockedDevices.tsx';
export { PreparingBackup } from './PreparingBackup.tsx';
export { openSignInAfterRestart } from './restart.ts';
