import type { ChannelInput } from '../../../../main/ipc/schemas/index.ts';
import { type Authorize, sendWithApproval } from '../../../core/approval.ts';
import { money } from '../../../core/formatting.ts';
import { currentT } from '../../../core/language.ts';
import { missingRight, storedText } from '../../../core/refusals.ts';
import { agreesToGiveBack, mayBeSold, takenSoFar } from './partPayments.ts';
import { answerTo, ask, closeSheet, openSheet, run, type Till, warn } from './till.ts';

/** After a failure the shift stays as it was last known. */
export async function loadShift(till: Till) {
  const { host } = till;
  const current = host.app().can('cash.shift')
    ? await host.call('cash.currentShift').catch(() => null)
    : null;
  till.setState(({ shift }) => ({ shift: current ? current.report : (shift ?? null) }));
  return current;
}

/**
 * Whether the till can sell. If not, the cashier gets the register sheet and `next` follows the opened shift, or they
 * are told that they may not open one.
 */
export function checkRegister(till: Till, next?: () => unknown): boolean {
  const { training, can } = till.host.app();
  if (training || till.getState().shift) return true;
  const { t } = currentT();
  if (can('cash.shift')) openRegister(till, 'open', next);
  else warn(till, t('pos.till.closed.title'), missingRight('cash.shift'));
  return false;
}

export function openRegister(till: Till, mode: 'open' | 'summary' = 'summary', next?: () => unknown): void {
  if (!till.host.app().can('cash.shift')) return;
  const { sheet } = till.getState();
  // A scan behind the open sheet must not forget what waits for it.
  const waiting = next ?? (sheet?.kind === 'register' ? sheet.next : undefined);
  openSheet(till, { kind: 'register', mode, next: waiting });
  void loadShift(till);
}

function registerAction(till: Till, action: () => Promise<unknown>): Promise<void> {
  return run(till, currentT().t('pos.till.register.refused'), async () => {
    try {
      await action();
    } finally {
      // Also after a refusal: the shift may have been opened or closed elsewhere.
      await loadShift(till);
    }
  });
}

export function openShift(till: Till, opening_float: number): Promise<void> {
  return beginSelling(till, () => till.host.call('cash.openShift', { opening_float }));
}

export function joinShift(till: Till, id: number): Promise<void> {
  return beginSelling(till, () => till.host.call('cash.joinShift', { id }));
}

/** Whoever has a drawer at another till may relieve a colleague at this one, whose drawer then takes the cash. */
export async function offerColleaguesDrawer(till: Till): Promise<void> {
  const { shift, colleagues: [colleague] = [] } = (await loadShift(till)) ?? {};
  if (!shift || !colleague || !till.host.app().can('cash.shift.any')) return;
  const { t } = currentT();
  const joins = await ask(till, {
    title: t('sales.cash.which_drawer.title'),
    message: t('sales.cash.colleague.joins', { name: colleague.cashier_name }),
    confirmLabel: t('sales.cash.colleague.join'),
    tone: 'primary',
  });
  if (joins) await joinShift(till, colleague.id);
}

async function beginSelling(till: Till, begin: () => Promise<unknown>): Promise<void> {
  const { sheet } = till.getState();
  let opened = false;
  await registerAction(till, async () => {
    await begin();
    opened = true;
    closeSheet(till);
    till.host.notify({ title: currentT().t('pos.till.register.opened'), level: 'success' });
  });
  if (opened && sheet?.kind === 'register') sheet.next?.();
}

export function closeShift(till: Till, actual_cash: number): Promise<void> {
  const { t } = currentT();
  const { call } = till.host;
  return registerAction(till, async () => {
    if (mayBeSold(till)) return;
    // It lies in the drawer, and would be over in this shift and missing in the next one. So the cash is counted again.
    if (takenSoFar(till).length > 0) return agreesToGiveBack(till);
    const agreed = await ask(till, {
      title: t('pos.till.confirm_money.close_title'),
      message: t('pos.till.confirm_money.close_message', { amount: money(actual_cash) }),
      confirmLabel: t('pos.till.confirm_money.close_action'),
      tone: 'primary',
    });
    if (!agreed) return;
    const report = await withApproval(till, t('pos.till.register.close_approval'), (authorized_by) =>
      call('cash.closeShift', { actual_cash, authorized_by }),
    );
    if (report) openSheet(till, { kind: 'shiftClosed', report });
  });
}

/** Sends a request, and once more if it needs a supervisor and one approves. Null when nobody did. */
export async function withApproval<Answer>(
  till: Till,
  message: string,
  send: (authorizedBy?: number) => Promise<Answer>,
): Promise<Answer | null> {
  const authorize: Authorize = (request) => answerTo(till, till.host.authorize(request));
  const answer = await sendWithApproval(authorize, { message }, send);
  return answer === false ? null : answer;
}

export function recordMovement(till: Till, movement: ChannelInput<'cash.movement'>): Promise<void> {
  const { t } = currentT();
  const { kind, amount, reason } = movement;
  return registerAction(till, async () => {
    const agreed = await ask(till, {
      title: t(`pos.till.confirm_money.${kind}_title`),
      message: withPracticeNote(
        till,
        t('pos.till.confirm_money.movement_message', {
          amount: money(amount),
          reason: storedText(reason),
        }),
      ),
      confirmLabel: t('pos.till.confirm_money.record'),
      tone: 'primary',
    });
    if (!agreed) return;
    await till.host.sendOnce('cash.movement', movement);
    till.host.notify({ title: t('pos.till.register.movement_recorded'), level: 'success' });
  });
}

/** Practice mode only rolls back sales. */
export function withPracticeNote(till: Till, message: string): string {
  return till.host.app().training ? `${message} ${currentT().t('pos.till.practice.this_is_real')}` : message;
}

/** `apply` stores the main process's answer. */
export function togglePractice(till: Till, apply: (training: boolean) => void): Promise<void> {
  const { t } = currentT();
  return run(till, t('pos.till.practice.failed'), async () => {
    // What was practised must not pay for a real sale, nor real money vanish in practice.
    if (mayBeSold(till) || !(await agreesToGiveBack(till))) return;
    const { training } = await till.host.call('session.training', { on: !till.host.app().training });
    apply(training);
    const state = training ? 'on' : 'off';
    till.host.notify({
      title: t(`pos.till.practice.${state}`),
      body: t(`pos.till.practice.${state}_body`),
      level: training ? 'warning' : 'success',
    });
  });
}
