import type { AllModuleSwitches } from '../../shared/business/modules.ts';
import type { Translator } from '../../shared/i18n/translator.ts';
import type { CustomerDisplayState } from '../../shared/sales/customerDisplay.ts';
import type { AppSettings } from '../../shared/settings/settings.ts';
import type { RequestOrigin, ServiceContext, SessionUser } from '../context.ts';
import type { NodeSqliteDriver } from '../db/driver.ts';
import { dispatch, type ReplyEnvelope } from '../ipc/dispatch.ts';
import type { EventPayloads, TypedEvent } from '../ipc/events.ts';
import { BackgroundJobs } from '../platform/backgroundJobs.ts';
import { stopLongReads } from '../platform/longReads/longRead.ts';
import { platform, runWithPlatform } from '../platform/platform.ts';
import { emptyScope, localOrigin, type RequestScope, requestScope } from '../platform/requestScope.ts';
import { buildBootstrap } from '../services/app/bootstrap.ts';
import { OpenCarts } from '../services/app/openCarts.ts';
import type { BootstrapPayload } from '../services/app/records.ts';
import { type BackupNotice, BackupSchedule } from '../services/backups/schedule.ts';
import type { CloudServices } from '../services/cloud/cloudServices.ts';
import { CloudBackups } from '../services/cloudBackups/cloudBackups.ts';
import { BusinessJoin } from '../services/cloudBackups/join/businessJoin.ts';
import { NotificationCenter } from '../services/cycle/notificationCenter.ts';
import { documentTranslator, translatorFor } from '../services/i18n/translatorFor.ts';
import { CountRunner } from '../services/inventory/counts/runner.ts';
import type { LanManager } from '../services/link/manager.ts';
import { notify } from '../services/notifications/notifications.ts';
import { WooEngine } from '../services/onlineStore/engine.ts';
import { NoticeSync } from '../services/platformNotices/noticeSync.ts';
import { Restores } from '../services/restore/restores.ts';
import { enabledModules } from '../services/settings/modules.ts';
import { getSettings } from '../services/settings/settings.ts';
import { createSyncEngine, isSyncOn, syncJob } from '../services/sync/host.ts';
import { buildSessionUser } from '../services/users/sessionUser.ts';
import { finishSetupIfAsked } from './finishSetup.ts';
import { Heartbeat } from './heartbeat.ts';
import { type OpenedDatabase, openAppDatabase } from './openAppDatabase.ts';
import type { CrashReports } from './problems/crashReports.ts';
import { UpdateManager } from './updates/manager.ts';

/**
 * The one object of the main process that owns the books and whatever runs beside the requests. What it tells
 * of the business always comes from the books as they stand.
 */
export class AppContext {
  db!: NodeSqliteDriver;
  /** Both are set before the database opens, so that a failed start can be reported. */
  cloud!: CloudServices;
  crashReports!: CrashReports;
  /** What the customer display shows; kept here so that one opened in the middle of a sale shows it at once. */
  customerDisplay: CustomerDisplayState = { state: 'idle' };
  readonly openCarts = new OpenCarts();
  readonly #trainees = new Set<string>();
  /** Set by a host that has such windows. */
  openCustomerDisplay?: () => void;
  openKdsWindow?: () => void;

  /** Ends the program in order. Set by a host that can. */
  quit?: () => void;

  readonly background = new BackgroundJobs(this);
  readonly backups = new BackupSchedule(this);
  readonly cloudBackups = new CloudBackups(this);
  readonly restores = new Restores(this);
  readonly join = new BusinessJoin(this);
  readonly noticeSync = new NoticeSync(this);
  readonly countRunner = new CountRunner({
    context: () => this.serviceContext(),
    broadcast: (event, payload) => this.broadcast(event, payload),
    log: (level, ...entry) => platform().log[level](...entry),
  });
  /** A test may replace it with one that has its own clock or steps. */
  notificationCenter = new NotificationCenter(this);
  sync = createSyncEngine(this);
  woo = new WooEngine(this);
  /** Whether one of the program's windows has the focus. Set by a host that has windows. */
  syncInUse?: () => boolean;
  readonly updates = new UpdateManager({
    changed: (status) => this.broadcast('event.updateStatus', status),
    quit: () => this.quit?.(),
    fits: (version) => this.link?.fitsMainTill(version) ?? true,
  });
  readonly heartbeat = new Heartbeat(this);
  /** Absent until the database is open. */
  link?: LanManager;
  /** Whatever runs beside the requests and goes by the settings. Called once a change is saved. */
  readonly settingsFollowers: ((before: AppSettings, after: AppSettings) => void)[] = [];

  /** Who uses this computer's own windows. */
  own: RequestScope = emptyScope();

  /** Opens the books and makes everything ready; nothing runs by itself yet. */
  async initialize(): Promise<OpenedDatabase> {
    const opened = await openAppDatabase();
    this.db = opened.db;
    return opened;
  }

  /** Ends whatever runs beside the requests. */
  async endWork(): Promise<void> {
    this.link?.stop();
    await this.background.stop();
  }

  /** Ends the work, then closes the books. A second call finds nothing left to do. */
  async shutdown(): Promise<void> {
    await this.endWork();
    try {
      await stopLongReads(this.db);
      this.db.close();
    } catch {
      // They were never opened, or are closed already.
    }
  }

  settings(): AppSettings {
    return getSettings(this.db);
  }

  /** The settings that this computer's windows show and change: on a linked till, the main till's. */
  screenSettings(): AppSettings {
    return this.link?.mainTill?.settings ?? this.settings();
  }

  modules(): Readonly<AllModuleSwitches> {
    return this.link?.mainTill?.modules ?? enabledModules(this.db);
  }

  /** For whatever is printed or sent, whoever stands at the till. */
  documentTranslator(): Translator {
    return documentTranslator(this.db);
  }

  /** For the main process's own dialogs and notices. */
  screenTranslator(): Translator {
    return translatorFor(this.db, this.session?.language || this.screenSettings().language || 'en');
  }

  bootstrap(): BootstrapPayload {
    finishSetupIfAsked(this);
    return buildBootstrap(this);
  }

  /** What follows the settings can't undo their change, so a failure is only noted. */
  settingsChanged(before: AppSettings): void {
    const after = this.settings();
    this.background.settingsChanged();
    for (const follow of this.settingsFollowers) {
      try {
        follow(before, after);
      } catch (error) {
        platform().log.warn('A service could not be started with the new settings', error);
      }
    }
  }

  /** Starts, restarts or stops sync to match the settings and the sync address. Does nothing on a linked till. */
  startSync(): void {
    this.background.restart(syncJob);
  }

  /** Sends a fresh local backup online, where the business wants that. Nobody waits for it, and it never fails. */
  copyBackupOnline(file: string): void {
    void this.inBackground(() => this.cloudBackups.afterBackup(file));
  }

  isKeptElsewhere(): boolean {
    return (
      isSyncOn(this) || (this.settings().backup.cloud !== false && this.cloudBackups.availability().allowed)
    );
  }

  broadcast<E extends TypedEvent>(event: E, payload: EventPayloads[E]): void {
    platform().broadcast(event, payload);
  }

  /**
   * Keeps a failed backup or a damaged database in the list of those whom it concerns, since often nobody is signed in
   * when it happens, and tells their own devices. False when there is a notice with this key already.
   */
  recordBackupFailure(notice: BackupNotice, dedupe_key: string): boolean {
    return notify({ ...this.serviceContext(), user: null }, { ...notice, dedupe_key }) !== null;
  }

  /** Answers a request of the current scope's person, with every check that a screen's request meets. */
  dispatch(channel: string, payload: unknown): Promise<ReplyEnvelope> {
    return dispatch(this, channel, payload);
  }

  scope(): RequestScope {
    return requestScope.getStore() ?? this.own;
  }

  get session(): SessionUser | null {
    return this.scope().session;
  }

  get branchId(): number | null {
    return this.scope().branchId;
  }

  get origin(): RequestOrigin | null {
    return this.scope().origin;
  }

  /** Whether the signed-in person practises at this computer: their sales here are rolled back. */
  get training(): boolean {
    return this.session !== null && this.#trainees.has(hereAs(this.session.id));
  }

  /** The same person may be selling at another till meanwhile, and those sales count. */
  setTraining(userId: number, on: boolean): void {
    if (on) this.#trainees.add(hereAs(userId));
    else this.#trainees.delete(hereAs(userId));
  }

  setSession(user: SessionUser | null): void {
    const scope = this.scope();
    // The till can't say so itself any more, and the last customer's name and goods are nobody else's business.
    if (scope === this.own && scope.session && scope.session.id !== user?.id)
      this.showCustomer({ state: 'idle' });
    scope.session = user;
    scope.branchId = user?.branch_id ?? null;
  }

  showCustomer(shown: CustomerDisplayState): void {
    this.customerDisplay = shown;
    this.broadcast('event.display', shown);
  }

  setOrigin(origin: RequestOrigin | null): void {
    this.scope().origin = origin;
  }

  /** Runs `fn` as somebody else than the person at this till: nobody, until it sets a session of its own. */
  withRequest<T>(fn: () => T): T {
    return requestScope.run(emptyScope(), fn);
  }

  /** Runs `fn` as nobody and on this computer, also when a linked till's request sets it off. */
  inBackground<T>(fn: () => T): T {
    return runWithPlatform(this.link?.platform ?? platform(), () => this.withRequest(fn));
  }

  serviceContext(): ServiceContext {
    const { session, branchId, origin } = this.scope();
    return {
      db: this.db,
      user: session,
      branchId: branchId ?? session?.branch_id ?? null,
      deviceId: platform().deviceId(),
      // Asking the system for this computer's address takes longer than most reads, which have no use for it.
      get origin() {
        return origin ?? localOrigin();
      },
    };
  }

  /**
   * After people, roles or branches changed: reads the signed-in person again, or ends the session. Whoever asked,
   * this also holds for the person at this computer's own windows.
   */
  refreshSessionFromDb(): void {
    for (const scope of new Set([this.scope(), this.own]))
      requestScope.run(scope, () => this.refreshSession());
  }

  private refreshSession(): void {
    const { session, branchId } = this.scope();
    if (!session) return;
    const person = this.db
      .prepare<{ is_active: number }>('SELECT is_active FROM users WHERE id = ? AND deleted_at IS NULL')
      .get(session.id);
    if (person?.is_active === 1) {
      this.setSession(buildSessionUser(this.db, session.id, branchId, session.outlet_id));
    } else {
      this.setSession(null);
      this.broadcast('event.sessionExpired', {});
    }
  }
}

const hereAs = (userId: number) => `${userId} at ${platform().deviceId()}`;
