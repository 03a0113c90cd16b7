/** What the host of a phone copy offers the page, so that a phone gets only the pushes of whoever is signed in on it. */
export type DevicePush = {
  /** This person is signed in on this device. */
  resume(userId: number): void;
  /** Called while the session still stands. */
  signingOut(): Promise<void>;
};

/** None on the desktop, which shows pushes as system notifications. */
export function devicePush(): DevicePush | undefined {
  return window.devicePush;
}
