import { DatabaseSync } from 'node:sqlite';

import { english, englishOf, isKnownKey } from '../../../shared/i18n/english.ts';
import type { AppSettings } from '../../../shared/settings/settings.ts';
import type { ServiceContext } from '../../context.ts';
import type { NodeSqliteDriver } from '../../db/driver.ts';
import { TAKES_PLACE_OF } from '../../db/madeHere.ts';
import { RESTORED_AT } from '../../db/restoredAt.ts';
import { attachLive, isSameBusiness } from '../../db/sharedColumns.ts';
import { parseJson } from '../../json.ts';
import { pick } from '../../pick.ts';
import { platform } from '../../platform/platform.ts';
import { withdrawSwitchedOff } from '../approvals/engine.ts';
import { audit } from '../audit/audit.ts';
import { notRemindedSinceBackup } from '../customers/changedSinceBackup.ts';
import {
  customersRememberedIn,
  forgetCustomersAgain,
  type Refusals,
  refusalsIn,
  refuseAgain,
} from '../customers/privacy.ts';
import { resetsAfterCopy, type UndoneReset } from '../dataReset/history.ts';
import { queueClearedAgain } from '../dataReset/undo.ts';
import { employeesRememberedIn, forgetEmployeesAgain } from '../hr/people/personalData.ts';
import { notify } from '../notifications/notifications.ts';
import { sendsStock } from '../onlineStore/connections.ts';
import { moneyText } from '../settings/moneyText.ts';
import { getSettings, updateSettings } from '../settings/settings.ts';
import { buildSessionUser } from '../users/sessionUser.ts';
import { comesBackText, lastSaleText } from './lastSale.ts';
import { tellWhatIsNeeded } from './takesOver.ts';

const KEY = 'restored_backup';

/** Completed sales that a copy lacks, and what else was done since. An earlier version only counted the sales. */
export type LostWork = { sales: number; amount: number; others?: string | null };

type RestoreNote = {
  /** Null where a damaged database can't tell. */
  lost: LostWork | null;
  /** Null when no lay-by differs. An earlier version didn't look. */
  laybys?: string | null;
  at: string;
  /** Nobody, before the set-up and where the program didn't start. */
  by: { uuid: string; name: string } | null;
  /** Whether the replaced database would not open. */
  damaged: boolean;
  /** Whether the copy is of a computer that is lost, with sales that nothing here tells. */
  of_lost_computer?: boolean;
  device_id: string;
  file: string;
  /** Where the replaced database lies. */
  previous: string;
  /** The data resets that this restore undoes. */
  resets: UndoneReset[];
  /** Who has asked to be forgotten since, by uuid. */
  forgotten: { customers: string[]; employees: string[] };
  refusals: Refusals;
  /** Null where the copy is another business's. */
  settings: Partial<Pick<AppSettings, (typeof KEPT_SETTINGS)[number]>> | null;
};

/**
 * Who is told of the day's business, by e-mail and WhatsApp, whether the assistant may be, and who approves documents:
 * people and roles have gone since the copy.
 */
const KEPT_SETTINGS = ['notifications', 'ai', 'approval_workflows'] as const;

/**
 * A copy may be newer than the database that it replaces, as when somebody had only looked something up in an old one. What is
 * kept stays as late as it was, also where the copy says the same: whoever tries several backups would bring back what was
 * decided before it.
 */
function settingsKeptFrom(copy: DatabaseSync): (typeof KEPT_SETTINGS)[number][] {
  const later = copy
    .prepare(
      `SELECT section FROM main.business_settings c LEFT JOIN live.business_settings l USING (section)
       WHERE c.updated_at > IFNULL(l.updated_at, '')`,
    )
    .all()
    .map(({ section }) => section);
  const kept = KEPT_SETTINGS.filter((section) => !later.includes(section));
  copy
    .prepare(
      `UPDATE main.business_settings AS c SET updated_at = l.updated_at FROM live.business_settings l
       WHERE l.section = c.section AND c.section IN (SELECT value FROM json_each(?))`,
    )
    .run(JSON.stringify(kept));
  return kept;
}

/** `at` is when it began: what the copy goes on with is dated after that. */
export type Restore = {
  file: string;
  previous: string;
  at: string;
  damaged?: boolean;
  /** Whether nothing was recorded after the copy. Of another business's, `ctx.db` can't tell. */
  isComplete?: boolean;
};

/**
 * Writes into a copy that is about to replace `ctx.db` who restored it and what is lost by that. A copy may be of an
 * older version, so the next start makes the entries of it, once the copy has been brought up to date. What a damaged
 * database can't tell any more is left out.
 */
export function leaveNote(
  ctx: ServiceContext,
  copy: string,
  { file, previous, at, damaged = false, isComplete = false }: Restore,
): void {
  const { db, user, deviceId } = ctx;
  const read = <T, U>(from: () => T, otherwise: U): T | U => {
    try {
      return from();
    } catch (error) {
      if (!damaged) throw error;
      platform().log.warn('The damaged data does not tell everything that was to go on', error);
      return otherwise;
    }
  };
  const uuid = user && db.prepare<{ uuid: string }>('SELECT uuid FROM users WHERE id = ?').get(user.id)?.uuid;
  const connection = new DatabaseSync(copy);
  try {
    read(() => attachLive(connection, db.path), undefined);
    const isSame = read(() => isSameBusiness(connection), false);
    /** What another business has done has no place in this one. */
    const goOn = <T, U>(from: () => T, otherwise: U) => (isSame ? read(from, otherwise) : otherwise);
    const note: RestoreNote = {
      lost: goOn(() => workMissingIn(db, copy), isComplete ? { sales: 0, amount: 0 } : null),
      laybys: goOn(() => laybysChangedSince(connection), null),
      at,
      by: user && uuid ? { uuid, name: user.full_name } : null,
      damaged,
      of_lost_computer:
        connection.prepare('SELECT 1 FROM main.sync_state WHERE key = ?').get(TAKES_PLACE_OF) !== undefined,
      device_id: deviceId,
      file,
      previous,
      resets: goOn(() => resetsAfterCopy(ctx, connection), []),
      forgotten: {
        customers: goOn(() => customersRememberedIn(connection, ctx), []),
        employees: goOn(() => employeesRememberedIn(connection, ctx), []),
      },
      refusals: goOn(() => refusalsIn(ctx), { offers: [], reminders: [] }),
      settings: goOn(() => pick(getSettings(db), settingsKeptFrom(connection)), null),
    };
    connection
      .prepare('INSERT OR REPLACE INTO main.sync_state (key, value) VALUES (?, ?), (?, ?)')
      .run(KEY, JSON.stringify(note), RESTORED_AT, note.at);
    goOn(() => keepEarlierTraces(connection, file), undefined);
  } finally {
    connection.close();
  }
}

/**
 * Restoring the same copy once more would otherwise wipe out who restored it first, and what was lost by that. The
 * notice of a restore that is undone goes: nothing is missing any more.
 */
function keepEarlierTraces(copy: DatabaseSync, file: string): void {
  const isMissing = (table: string, name: string) =>
    `${name} = 'backup.restored' AND created_at NOT IN (SELECT created_at FROM main.${table} WHERE ${name} = 'backup.restored')`;
  const entry = 'user_name, action, entity, after_json, device_id, created_at';
  copy.exec(`INSERT INTO main.audit_logs (user_id, ${entry})
    SELECT (SELECT c.id FROM main.users c JOIN live.users l USING (username) WHERE l.id = user_id), ${entry}
    FROM live.audit_logs WHERE ${isMissing('audit_logs', 'action')} ORDER BY id`);
  const notice = 'kind, title, body, level, entity, entity_id, created_at';
  copy
    .prepare(
      `INSERT INTO main.notifications (${notice}) SELECT ${notice} FROM live.notifications
       WHERE ${isMissing('notifications', 'kind')} AND entity_id IS NOT ? ORDER BY id`,
    )
    .run(file);
}

/** Whether the last restore here put this database in the place of `file`, of which nothing was recorded since. */
export const hasReplaced = (db: NodeSqliteDriver, file: string): boolean =>
  db
    .prepare<{ previous: string | null }>(
      `SELECT after_json ->> 'previous' AS previous FROM audit_logs WHERE action = 'backup.restored' ORDER BY id DESC LIMIT 1`,
    )
    .get()?.previous === file;

/** What goes on from today, comes in again by itself, or changed no record. Sales are counted. */
const NOT_LOST = /^(auth|backup|reports|role|session|support|user|woo)\.|^sale\.(completed|reprinted)$/;

/**
 * What was done in this database that the copy lacks. Online orders come in again by themselves. Ids only grow, so the sales
 * of an earlier copy of it end at its last one; in another computer's copy each sale has to be looked for.
 */
export function workMissingIn(db: NodeSqliteDriver, copy: string): LostWork {
  const connection = new DatabaseSync(copy);
  try {
    attachLive(connection, db.path);
    const found = connection
      .prepare(
        `SELECT COUNT(*) AS sales, TOTAL(total) AS amount FROM live.sales
         WHERE id > IFNULL((SELECT l.id FROM live.sales l JOIN main.sales c USING (id, uuid)
             WHERE c.id = (SELECT MAX(id) FROM main.sales)), 0)
           AND status <> 'voided' AND deleted_at IS NULL AND source IS NOT 'woocommerce'
           AND uuid NOT IN (SELECT uuid FROM main.sales WHERE uuid IS NOT NULL)`,
      )
      .get();
    const others = connection
      .prepare(
        `SELECT action FROM live.audit_logs WHERE created_at > IFNULL((SELECT MAX(created_at) FROM main.audit_logs), '')
         GROUP BY action ORDER BY COUNT(*) DESC, action`,
      )
      .all()
      .filter(({ action }) => !NOT_LOST.test(String(action)))
      .map(({ action }) => `staff.audit.action.${String(action).replaceAll('.', '_')}`)
      .filter(isKnownKey)
      .map((key) => englishOf({ key }));
    return {
      sales: Number(found?.sales),
      amount: Number(found?.amount),
      others:
        others.length > 0
          ? english('notifications.notice.backup_restored_others', { list: others.join('; ') })
          : null,
    };
  } finally {
    connection.close();
  }
}

/** Lay-bys stay on their computer, so no other one gives back those that the copy doesn't go on with. */
function laybysChangedSince(copy: DatabaseSync): string | null {
  const changed = copy
    .prepare(
      `SELECT group_concat(name, ', ') AS names FROM (
         SELECT DISTINCT h.reference || IFNULL(' (' || c.name || ')', '') AS name FROM live.layby_payments l
         -- One that was called off is only in the copy.
         JOIN (SELECT id, reference, customer_id FROM live.held_sales UNION ALL
           SELECT id, reference, customer_id FROM main.held_sales WHERE id NOT IN (SELECT id FROM live.held_sales)
         ) h ON h.id = l.held_sale_id
         LEFT JOIN live.customers c ON c.id = h.customer_id
         WHERE (l.id, l.created_at, IFNULL(l.refunded_at, ''), IFNULL(l.applied_sale_uuid, '')) NOT IN
           (SELECT id, created_at, IFNULL(refunded_at, ''), IFNULL(applied_sale_uuid, '') FROM main.layby_payments)
         ORDER BY h.id)`,
    )
    .get();
  return changed?.names ? String(changed.names) : null;
}

/** Whether a copy is from before a data reset, so that what this deleted comes back on every computer. */
export function undoesReset(ctx: ServiceContext, copy: string): boolean {
  const connection = new DatabaseSync(copy);
  try {
    return resetsAfterCopy(ctx, connection).length > 0;
  } finally {
    connection.close();
  }
}

/** After a restart on a restored copy: writes it to the activity log, tells the owners and undoes the reset elsewhere. */
export function recordRestore(ctx: ServiceContext): void {
  const { db } = ctx;
  const stored = db
    .prepare<{ value: string | null }>('SELECT value FROM sync_state WHERE key = ?')
    .get(KEY)?.value;
  if (!stored) return;
  db.transaction(() => {
    db.prepare('DELETE FROM sync_state WHERE key = ?').run(KEY);
    const note = parseJson(stored) as RestoreNote;
    const { at, by, damaged, file, previous, lost, laybys, resets, forgotten, refusals, settings } = note;
    const person =
      by &&
      db.prepare<{ id: number }>('SELECT id FROM users WHERE uuid = ? AND deleted_at IS NULL').get(by.uuid);
    const actor = { ...ctx, deviceId: note.device_id, user: person ? buildSessionUser(db, person.id) : null };
    audit(actor, 'backup.restored', 'backup', null, null, {
      path: file,
      by: by?.name,
      at,
      previous,
      ...(lost && { lost_sales: lost.sales, lost_amount: lost.amount }),
    });
    for (const reset of resets) queueClearedAgain(ctx, reset);
    forgetCustomersAgain(ctx, forgotten.customers);
    forgetEmployeesAgain(ctx, forgotten.employees);
    refuseAgain(ctx, refusals);
    if (settings) updateSettings(actor, settings);
    withdrawSwitchedOff(actor);
    if (note.of_lost_computer) tellWhatIsNeeded(ctx);
    if (!by && !damaged) return;
    const notReminded = notRemindedSinceBackup(db);
    const missing = lost
      ? english('notifications.notice.backup_restored_lost', {
          count: String(lost.sales),
          amount: moneyText(db, lost.amount),
          path: previous,
        })
      : english('notifications.notice.backup_recovered_lost', { path: previous });
    const comesBack = lost?.sales === 0 && !lost.others ? null : comesBackText(db);
    notify(ctx, {
      kind: 'backup.restored',
      level: 'warning',
      entity: 'backup',
      entity_id: previous,
      title: by
        ? english('notifications.notice.backup_restored', { name: by.name })
        : english('notifications.notice.backup_recovered'),
      body: [
        missing,
        lost?.others,
        comesBack ?? ((lost?.sales !== 0 || note.of_lost_computer) && lastSaleText(db)),
        laybys && english('notifications.notice.backup_restored_laybys', { list: laybys }),
        notReminded.length > 0 &&
          english('notifications.notice.backup_restored_customers', { list: notReminded.join(', ') }),
        lost?.sales !== 0 && sendsStock(ctx) && english('notifications.notice.backup_restored_website'),
      ]
        .filter(Boolean)
        .join(' · '),
    });
  });
}
