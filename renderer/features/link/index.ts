/** Linking this till to a main till, and what a linked till shows while its main till is away. */

export { LanBanner } from './LanBanner.tsx';
export { LinkToMainTill } from './LinkToMainTill.tsx';
export { lanAvailable, useLeaveQuestion } from './link.ts';
export { RestartToFinish } from './RestartToFinish.tsx';
