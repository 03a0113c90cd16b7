export interface PlatformNoticeAnswers {
  'notices.pending': PlatformNotice[];
  'notices.record': { ok: true };
}

export type NoticeSeverity = 'critical' | 'warning' | 'info';
export type NoticeDisplay = 'once' | 'until_acknowledged' | 'every_sign_in' | 'daily';

/** A notice from the makers of the program, as one person is shown it. */
export type PlatformNotice = {
  id: number;
  severity: NoticeSeverity;
  display: NoticeDisplay;
  title: string;
  body: string;
  link_url: string | null;
  link_label: string | null;
  ends_at: string | null;
};
