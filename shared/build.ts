/** What whoever ships the program sets for their build. */
export const BUILD = {
  version: '1.0.23',
  /** Where people get the program when it can't update itself. */
  downloadPage: 'https://zorvaline.example/download',
} as const;
