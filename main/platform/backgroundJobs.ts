import type { AppContext } from '../host/context.ts';
import { Loop, type LoopTiming } from './loops.ts';
import { platform } from './platform.ts';

/** A loop or an engine that runs beside the requests. It is listed in `main/host/backgroundWork.ts`. */
export type BackgroundJob = {
  /** For the log. */
  name: string;
  /** Also called while the job is running, to restart it. */
  start(app: AppContext): unknown;
  /** The database stays open until a returned promise settles. */
  stop(app: AppContext): unknown;
};

export type ScheduledJob = {
  job: BackgroundJob;
  /** A linked till leaves the business's work to its main till and runs only what concerns this computer. */
  onLinkedTill: boolean;
  /** Started again after every saved change of the settings. */
  restartOnSettingsChange?: boolean;
};

/** A job that does one pass at fixed intervals. Passes never overlap, and a failed one is logged. */
export function loopJob(name: string, timing: LoopTiming, pass: (app: AppContext) => unknown): BackgroundJob {
  const loops = new WeakMap<AppContext, Loop>();
  return {
    name,
    start(app) {
      const loop = loops.get(app) ?? new Loop(name, () => pass(app));
      loops.set(app, loop);
      loop.start(timing);
    },
    stop: (app) => loops.get(app)?.stop(),
  };
}

/** Starts and stops the background jobs of one application context. One job's failure never affects another. */
export class BackgroundJobs {
  #app: AppContext;
  #running: ScheduledJob[] = [];
  #stopped: Promise<unknown> | null = null;

  constructor(app: AppContext) {
    this.#app = app;
  }

  start(jobs: readonly ScheduledJob[], { linkedTill }: { linkedTill: boolean }): void {
    // A quit can overtake the start-up.
    if (this.#stopped) return;
    this.#running = jobs.filter(({ onLinkedTill }) => onLinkedTill || !linkedTill);
    for (const { job } of this.#running) void this.#call(job, 'start');
  }

  /** Does nothing where the job doesn't run: on a linked till, before start-up is done, after shutdown. */
  restart(job: BackgroundJob): void {
    if (this.#running.some((running) => running.job === job)) void this.#call(job, 'start');
  }

  settingsChanged(): void {
    for (const { job, restartOnSettingsChange } of this.#running) {
      if (restartOnSettingsChange) this.restart(job);
    }
  }

  /** Tells every job to stop before it waits for any, so that nothing new begins while a slow one finishes. */
  async stop(): Promise<void> {
    this.#stopped ??= Promise.all(this.#running.splice(0).map(({ job }) => this.#call(job, 'stop')));
    await this.#stopped;
  }

  async #call(job: BackgroundJob, action: 'start' | 'stop'): Promise<void> {
    try {
      // Timers inherit the request scope: this keeps a job from acting as whoever is signed in or restarted it.
      await this.#app.inBackground(() => job[action](this.#app));
    } catch (error) {
      platform().log.warn(`${job.name} could not ${action}`, error);
    }
  }
}
