export type NotificationSettings = Readonly<{
  /** Switches by event; an event that is not listed follows its own default. */
  events: Readonly<Record<string, boolean>>;
  /** Before an unsent message is tried again. */
  retry_minutes: number;
  /** Within which the same notification counts as a repeat; 0 sets no time window. */
  dedupe_minutes: number;
  email: Readonly<{ enabled: boolean; recipients: readonly string[] }>;
  whatsapp: Readonly<{ enabled: boolean; numbers: readonly string[] }>;
}>;

export const DEFAULT_NOTIFICATION_SETTINGS: NotificationSettings = {
  events: {},
  retry_minutes: 5,
  dedupe_minutes: 60,
  email: { enabled: false, recipients: [] },
  whatsapp: { enabled: false, numbers: [] },
};
