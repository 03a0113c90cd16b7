/*
 * Keeps the platform's notices in the local database and decides who sees which of them when. A
 * sync pass replaces the stored list, and screens then read it filtered by time, role and what the
 * person already did. Each action updates that person's view of the notice and queues a receipt,
 * which stays until the cloud service has accepted it. Views count only for the notice version
 * they were made on, so a new version starts afresh for everybody.
 */
import { localDate, type TimeZone } from '../../../shared/days.ts';
import { msg } from '../../../shared/i18n/descriptor.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { now } from '../../db/time.ts';
import { invalid } from '../../errors.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { parseJson } from '../../json.ts';
import type { NoticeReceipt } from '../cloud/wire.ts';
import { getSettings } from '../settings/settings.ts';
import type { NoticeDisplay, NoticeSeverity, PlatformNotice } from './records.ts';

const SEVERITIES: readonly NoticeSeverity[] = ['critical', 'warning', 'info'];
const DISPLAYS: readonly NoticeDisplay[] = ['once', 'until_acknowledged', 'every_sign_in', 'daily'];
/**
 * A longer queue takes several passes: 1200 receipts go as 500, 500 and 200.
 */
const RECEIPTS_PER_PASS = 500;

type NoticeWording = Pick<PlatformNotice, 'title' | 'body' | 'link_label'>;
/**
 * Both times are null when the person has no view of the notice's current version.
 */
type NoticeWithView = Tables['platform_notices'] &
  Pick<PlatformNotice, 'severity' | 'display'> &
  Pick<Tables['platform_notice_views'], 'dismissed_at' | 'acknowledged_at'>;

/** Stores the notices that the cloud service sent in place of the earlier ones, and tells whether any changed. */
export function replaceAll({ db }: ServiceContext, sent: readonly Record<string, unknown>[]): boolean {
  return db.transaction(() => {
    const stored = db
      .prepare<{ id: number; version: string }>('SELECT id, version FROM platform_notices')
      .all();
    const versions = new Map(stored.map(({ id, version }) => [id, version]));
    // Starts with every stored id and loses each one that arrives. With 1, 2, 3 stored and 2, 3, 4
    // sent, 1 remains and is deleted below.
    const withdrawn = new Set(versions.keys());
    let changed = false;
    for (const notice of sent) {
      const id = notice?.id;
      if (typeof id !== 'number' || !Number.isSafeInteger(id) || id <= 0) continue;
      const version = String(notice.version);
      // Only a new id or another version counts as a change here, though the row is rewritten
      // either way. The version is compared as text because it is stored as text.
      changed ||= versions.get(id) !== version;
      withdrawn.delete(id);
      db.prepare(
        `INSERT OR REPLACE INTO platform_notices
           (id, version, severity, display, staff, starts_at, ends_at, link_url, content_json, fetched_at)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      ).run(
        id,
        version,
        SEVERITIES.find((known) => known === notice.severity) ?? 'info',
        DISPLAYS.find((known) => known === notice.display) ?? 'once',
        notice.staff === 'managers' ? 'managers' : 'everyone',
        trimmed(notice.starts_at) || null,
        trimmed(notice.ends_at) || null,
        safeLink(notice.link_url),
        JSON.stringify(notice.content ?? {}),
        now(),
      );
    }
    // The views go too, so a notice that is sent again later counts as new to everybody. Receipts
    // already queued for it stay.
    for (const id of withdrawn) {
      db.prepare('DELETE FROM platform_notice_views WHERE notice_id = ?').run(id);
      db.prepare('DELETE FROM platform_notices WHERE id = ?').run(id);
    }
    return changed || withdrawn.size > 0;
  });
}

/** The notices that the signed-in person should see at the moment `at`, the most urgent first. */
export function pendingFor(
  { db, user }: ServiceContext,
  signedInAt: number,
  at = Date.now(),
): PlatformNotice[] {
  if (!user) return [];
  const { language, timezone } = getSettings(db);
  const isManager = hasPermission(user.permissions, 'settings.manage', user.is_super_admin);
  // A missing date parses to NaN, and each comparison with NaN is false, so the negated test keeps
  // notices without a start or an end. The start itself is included, the end is not.
  return db
    .prepare<NoticeWithView>(
      `SELECT n.*, v.dismissed_at, v.acknowledged_at FROM platform_notices n
       LEFT JOIN platform_notice_views v ON v.notice_id = n.id AND v.user_id = ? AND v.version = n.version
       ORDER BY CASE n.severity WHEN 'critical' THEN 0 WHEN 'warning' THEN 1 ELSE 2 END, n.id DESC`,
    )
    .all(user.id)
    .filter(
      ({ starts_at, ends_at }) => !(Date.parse(starts_at ?? '') > at || Date.parse(ends_at ?? '') <= at),
    )
    .filter((notice) => (isManager || notice.staff !== 'managers') && isDue(notice, signedInAt, at, timezone))
    .flatMap(({ id, severity, display, link_url, ends_at, content_json }) => {
      const words = wording(parseJson(content_json), [user.language, language, 'en']);
      return words ? { id, severity, display, ...words, link_url, ends_at } : [];
    });
}

/**
 * Expects a view of the current version. A "once" notice falls through to the last line and is not
 * due again after its dismissal.
 */
function isDue(notice: NoticeWithView, signedInAt: number, at: number, zone: TimeZone): boolean {
  const { display, dismissed_at, acknowledged_at } = notice;
  if (display === 'until_acknowledged') return !acknowledged_at;
  // Acknowledging sets the dismissal too.
  if (!dismissed_at) return true;
  // Dismissed at 09:00, it returns for a sign-in at 09:05 but not for one at 08:55.
  if (display === 'every_sign_in') return Date.parse(dismissed_at) < signedInAt;
  // Calendar days in the shop's time zone count, not 24 hours: dismissed at 23:50, it is due again
  // at 00:10.
  return display === 'daily' && localDate(dismissed_at, zone) < localDate(at, zone);
}

/** The wording in the first wanted language that has a title, else in any that has one. */
function wording(content: unknown, wanted: readonly (string | null | undefined)[]): NoticeWording | null {
  const byLanguage = new Map<string, Record<string, unknown> | null>(Object.entries(content ?? {}));
  // A regional code falls back to its base language, so "pt-BR" finds "pt" when it has no entry of
  // its own.
  const preferred = wanted.map((code) =>
    code ? (byLanguage.get(code) ?? byLanguage.get(code.split('-')[0]!)) : null,
  );
  const chosen = [...preferred, ...byLanguage.values()].find((words) => trimmed(words?.title));
  if (!chosen) return null;
  return {
    title: trimmed(chosen.title).slice(0, 120),
    body: trimmed(chosen.body).slice(0, 2000),
    link_label: trimmed(chosen.link_label) || null,
  };
}

/** Records what the signed-in person did with a notice, and queues a receipt for the cloud service. */
export function record({ db, user }: ServiceContext, { id, action }: ChannelData<'notices.record'>): void {
  const notice = db
    .prepare<Tables['platform_notices']>('SELECT * FROM platform_notices WHERE id = ?')
    .get(id);
  // The notice may have been withdrawn while it was on screen, so an unknown id is ignored and
  // queues no receipt.
  if (!user || !notice) return;
  if (action === 'dismissed' && notice.display === 'until_acknowledged') {
    throw invalid(msg('errors.notices.acknowledge_first'));
  }
  const at = now();
  const atIf = (marked: boolean) => (marked ? at : null);
  // The view and its receipt are written together or not at all.
  db.transaction(() => {
    // A person has one view per notice. Without this delete, the update below would carry an old
    // version's dismissal over to the new one.
    db.prepare('DELETE FROM platform_notice_views WHERE notice_id = ? AND user_id = ? AND version <> ?').run(
      id,
      user.id,
      notice.version,
    );
    // An action passes null for the times it doesn't set, and COALESCE then keeps the stored ones.
    // Marking a dismissed notice as seen therefore leaves it dismissed.
    db.prepare(
      `INSERT INTO platform_notice_views (notice_id, user_id, version, last_shown_at, dismissed_at, acknowledged_at)
       VALUES (?, ?, ?, ?, ?, ?)
       ON CONFLICT (notice_id, user_id) DO UPDATE SET
         last_shown_at = COALESCE(excluded.last_shown_at, last_shown_at),
         dismissed_at = COALESCE(excluded.dismissed_at, dismissed_at),
         acknowledged_at = COALESCE(excluded.acknowledged_at, acknowledged_at)`,
    ).run(
      id,
      user.id,
      notice.version,
      atIf(action === 'seen'),
      atIf(action !== 'seen'),
      atIf(action === 'acknowledged'),
    );
    db.prepare(
      'INSERT INTO platform_notice_receipts (notice_id, user_id, action, at) VALUES (?, ?, ?, ?)',
    ).run(id, user.id, action, at);
  });
}

/** The oldest receipts that the cloud service has not accepted yet. */
export function unsentReceipts({ db }: ServiceContext): (NoticeReceipt & { id: number })[] {
  // The order matters: the last id of this batch tells `receiptsSent` how far to delete.
  return db
    .prepare<NoticeReceipt & { id: number }>(
      `SELECT id, notice_id, CAST(user_id AS TEXT) AS user_ref, action, at FROM platform_notice_receipts
       ORDER BY id LIMIT ${RECEIPTS_PER_PASS}`,
    )
    .all();
}

/**
 * Call it only once the batch was accepted. Receipts queued during the request have higher ids and
 * wait for the next pass.
 */
export function receiptsSent({ db }: ServiceContext, lastId: number): void {
  db.prepare('DELETE FROM platform_notice_receipts WHERE id <= ?').run(lastId);
}

/**
 * Keeps web addresses only. Text that is no full address, or has another protocol, gives null, and
 * the notice shows without a link.
 */
function safeLink(link: unknown): string | null {
  const address = trimmed(link);
  const protocol = URL.parse(address)?.protocol;
  return protocol === 'https:' || protocol === 'http:' ? address : null;
}

function trimmed(value: unknown): string {
  return typeof value === 'string' ? value.trim() : '';
}
