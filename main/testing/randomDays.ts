import { mock } from 'node:test';
import { addDays } from '../../shared/days.ts';
import { randomFrom } from '../../shared/testing/random.ts';

export type Plan = { from: string; days: number; steps: number };

/** A business that trades at random for some days, from eight in the morning. The same seed gives the same days. */
export abstract class RandomDays<Days extends Plan = Plan> {
  readonly random: ReturnType<typeof randomFrom>;
  readonly log: string[] = [];
  readonly problems: string[] = [];
  /** How often each kind of step really happened. */
  readonly done = new Map<string, number>();
  from = '';
  day = '';

  constructor(seed: number) {
    this.random = randomFrom(seed);
  }

  any = <T>(values: readonly T[]): T | undefined =>
    values.length > 0 ? values[this.random.whole(0, values.length - 1)] : undefined;
  chance = (odds: number) => this.random.draw() < odds;
  happened(name: string) {
    this.done.set(name, (this.done.get(name) ?? 0) + 1);
  }
  say(text: string) {
    this.problems.push(`${text}  [${this.log.length} ${this.log.at(-1)}]`);
  }

  /** Takes one of the steps. One that is refused is a problem, and one that answers false had nothing to do. */
  async takeOneOf(steps: readonly (() => Promise<unknown>)[]): Promise<void> {
    const step = this.any(steps)!;
    this.log.push(`${this.day} ${step.name}`);
    try {
      if ((await step.call(this)) !== false) this.happened(step.name);
    } catch (error) {
      throwUnlessRefused(error, step.name);
      this.say(String(error));
    }
  }

  /** Sets the business up. */
  abstract open(): Promise<void>;
  abstract step(): Promise<void>;
  /** What belongs to the `n`th day besides its steps. */
  async morning(_n: number, _plan: Days): Promise<void> {}
  async afterStep(_n: number, _plan: Days): Promise<void> {}
  async evening(_n: number, _plan: Days): Promise<void> {}
  async finish(): Promise<void> {}

  /** Answers what was wrong, and stops at the first step or day after which something is. */
  async trade(plan: Days): Promise<string[]> {
    const { from, days, steps } = plan;
    const at = (minutes: number) => Date.parse(`${this.day}T08:00:00Z`) + minutes * 60_000;
    this.from = from;
    this.day = from;
    mock.timers.enable({ apis: ['Date'], now: at(0) });
    try {
      await this.open();
      for (let n = 0; n < days; n++) {
        this.day = addDays(from, n);
        mock.timers.setTime(at(5));
        await this.morning(n, plan);
        for (let step = 1; step <= steps; step++) {
          mock.timers.setTime(at(10 + (step * 580) / steps));
          await this.step();
          await this.afterStep(n, plan);
          if (this.problems.length > 0) return this.problems;
        }
        await this.evening(n, plan);
        if (this.problems.length > 0) return this.problems;
      }
      await this.finish();
    } finally {
      mock.timers.reset();
    }
    return this.problems;
  }
}

/** A refusal is part of such days; anything else went wrong. */
export function throwUnlessRefused(error: unknown, during: string | undefined): void {
  const { code, key, message } = error as { code?: string; key?: string; message: string };
  if (!code || ['unexpected', 'schema'].includes(code) || (code === 'validation' && !key))
    throw new Error(`${during}: ${message}`, { cause: error });
}
