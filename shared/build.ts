/** What whoever ships the program sets for their build. */
export const BUILD = {
  version: '1.0.23',
  /** Where people get the program when it can't update itself. */
  downloadPage: 'https://zorvaline.example/download',
  /** One folder per update channel, each with a manifest per operating system. */
  updateFeed: 'https://updates.zorvaline.example',
  /** The cloud service, until the platform's configuration names another address. */
  cloudService: 'https://api.zorvaline.example',
  /** The Ed25519 public key, as PEM, that signs the platform's configuration. Without one the program runs without it. */
  platformKey: '',
  /** The program in a browser, unless the platform's configuration names another address. */
  webApp: 'https://app.zorvaline.example',
  /** Where the owner gets a new password for their Zorvaline account. */
  passwordResetPage: 'https://zorvaline.example/reset-password',
  userManual: 'https://zorvaline.example/manual',
  supportPage: 'https://zorvaline.example/support',
  supportAddress: 'support@zorvaline.example',
} as const;
