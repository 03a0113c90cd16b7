import type { ModuleKey } from '../../../shared/business/modules.ts';
import type { AppContext } from '../../host/context.ts';
import { dueAlerts } from '../banking/dueAlerts.ts';
import { openStockAccount } from '../dataReset/openAccounts.ts';
import { openCardAccount } from '../giftCards/opening.ts';
import { scanDues } from '../gym/dues.ts';
import { remindHr } from '../hr/people/upcoming.ts';
import { isInTouch } from '../messages/automaticSender.ts';
import { scanRemindersAt } from '../receivables/reminders.ts';
import { reportLeftDeposits } from '../sales/leftDeposits.ts';
import { collectEvents } from './collectEvents.ts';
import { collectFashionReminders } from './collectFashionReminders.ts';
import { reportFormerReaders } from './formerReaders.ts';
import { runDueSchedules } from './schedules/runSchedules.ts';
import { reportUntaxedWork } from './untaxedWork.ts';

/** One domain's part of the cycle. It runs as nobody, only queues messages, and must be quick when nothing is due. */
export type CycleStep = {
  run(app: AppContext, at: Date): unknown;
  /** Logged when the step throws. The other steps still run. */
  failure: string;
  /** The step is skipped while this module is off. */
  module?: ModuleKey;
  /** Runs in the first cycle of each day only, even if it fails there. */
  daily?: boolean;
};

/** In this order: events, atelier, payment reminders (customers, gym, cheques), HR, deposits, untaxed work, readers who have left, accounts, report schedules, assistant. */
// biome-ignore format: one step a line, so that additions never meet
export const CYCLE_STEPS: readonly CycleStep[] = [
  { run: collectEvents, failure: 'Notification cycle failed' },
  { run: collectFashionReminders, failure: 'Notification cycle failed' },
  { run: scanRemindersAt, failure: 'Payment reminders could not be prepared' },
  { run: scanDues, module: 'gym_pro', failure: 'Payment reminders could not be prepared' },
  { run: (app, at) => dueAlerts(app.serviceContext(), at), module: 'cheques', failure: 'Payment reminders could not be prepared' },
  { run: (app) => remindHr(app.serviceContext()), module: 'hr_payroll', daily: true, failure: 'HR reminders could not be prepared' },
  { run: (app) => reportLeftDeposits(app.serviceContext()), daily: true, failure: 'Notification cycle failed' },
  { run: (app) => reportUntaxedWork(app.serviceContext()), daily: true, failure: 'Notification cycle failed' },
  { run: (app) => reportFormerReaders(app.serviceContext()), failure: 'Notification cycle failed' },
  { run: openAccountsAlone, failure: 'Gift cards and stock from earlier versions could not be entered in the ledger' },
  { run: runDueSchedules, failure: 'Notification cycle failed' },
  { run: async (app, at) => (await import('../assistant/aiCycle.ts')).runAiCycle(app, at), module: 'ai_assistant', failure: 'The AI cycle failed' },
];

/** With other computers, synchronization does it once it has heard of all that they did. */
function openAccountsAlone(app: AppContext): void {
  const ctx = app.serviceContext();
  if (isInTouch(ctx)) return;
  openCardAccount(ctx);
  openStockAccount(ctx);
}
