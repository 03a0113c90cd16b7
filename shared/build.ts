/** What whoever ships the program sets for their build. */
export const BUILD = {
  version: '1.0.23',
  /** Where people get the program when it can't update itself. */
  downloadPage: 'https://zorvaline.example/download',
  /** One folder per update channel, each with a manifest per operating system. */
  updateFeed: 'https://updates.zorvaline.example',
  /** The cloud service, until the platform's configuration names another address. */
  cloudService: 'https://api.zorvaline.example',
  supportPage: 'https://zorvaline.example/support',
  supportAddress: 'support@zorvaline.example',
} as const;
