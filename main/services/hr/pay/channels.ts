/*
 * Connects the payroll channels to the services behind them and decides for each who may call it.
 * Where one permission is enough, it stands in the channel's options; where one of several will
 * do, or a person may see their own data, the handler checks that itself before it calls a
 * service. Heavy reading goes through `longRead` under a name, with the input as plain data, and
 * writing follows once that has been awaited. The channels fall into two groups, those for runs
 * and workshop pay and those for statutory payroll, and both are registered by one call.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import type { PermissionCode } from '../../../../shared/permissions/catalog.ts';
import type { ServiceContext } from '../../../context.ts';
import { AppError, requireUser } from '../../../errors.ts';
import { after, done, handle, serve } from '../../../ipc/registry.ts';
import type { ChannelData } from '../../../ipc/schemas/index.ts';
import { longRead } from '../../../platform/longReads/longRead.ts';
import { registerArea } from '../../approvals/areas.ts';
import { fashionOf } from '../../atelier/settings.ts';
import { offerPdf } from '../../documents/pdf.ts';
import { queueOrRetryMessage } from '../../messages/outbox.ts';
import { getTransport } from '../../messages/transportSettings.ts';
import { forbidden, HR, need, needUnlessSelf } from '../access.ts';
import {
  addAdjustment,
  listAdjustments,
  recordDifferences,
  recordRepayment,
  removeAdjustment,
  setInstallment,
} from './adjustments.ts';
import { employeeComponents, listComponents, saveComponent, setEmployeeComponent } from './components.ts';
import { discardRun } from './discardRun.ts';
import { setNewPayStart } from './newPay.ts';
import { payslipsFor, whosePayslips } from './payslips.ts';
import { postRun } from './postRun.ts';
import {
  deductionsHeld,
  listRemittances,
  recordRemittance,
  remittanceDue,
  remittancesDue,
  removeRemittance,
} from './remittances.ts';
import { rulesPreview } from './rulesPreview.ts';
import { createRun, describeRun, getRun, listRuns } from './runs.ts';

export function registerPayrollHandlers(): void {
  registerRunHandlers();
  registerStatutoryHandlers();
  // Payroll runs also become an area of approvals, under the same permission that posting asks
  // for.
  registerArea('payroll_run', { permission: 'payroll.approve', describe: describeRun });
}

/** None asks for a module: a workshop pays its workers through the same runs. */
function registerRunHandlers(): void {
  const manage = { permission: 'workforce.manage' } as const;

  // The options name no permission because several codes open this channel; the check must
  // therefore stay ahead of the read.
  serve('workforce.attendance', {}, (ctx, period) => {
    assertSeesAttendance(ctx);
    return longRead(ctx, 'workforce.attendance', period);
  });
  serve('workforce.adjustments', manage, listAdjustments);
  serve('workforce.addAdjustment', { ...manage, once: true }, (ctx, input) => ({
    id: addAdjustment(ctx, input),
  }));
  // Whoever prepares a run puts right what the last one paid, at the amounts that the program has worked out.
  serve('workforce.recordDifferences', {}, payrollMay('payroll.run', after(recordDifferences, done)));
  serve('workforce.removeAdjustment', manage, after(removeAdjustment, done));
  serve(
    'workforce.recordRepayment',
    {
      ...manage,
      once: true,
      // Looks up what is still outstanding on the adjustment being repaid. It is undefined when
      // the list has no adjustment with that id.
      booked: (ctx, { id }) => listAdjustments(ctx).find((one) => one.id === id)?.outstanding,
    },
    (ctx, input) => ({ id: recordRepayment(ctx, input) }),
  );
  serve('workforce.setInstallment', manage, after(setInstallment, done));
  serve('workforce.productivity', { permission: 'workforce.view' }, (ctx, period) =>
    longRead(ctx, 'workforce.productivity', period),
  );

  // The options stay empty here and in the run channels below, as a `permission` there would shut
  // out whoever has just `workforce.manage`.
  serve(
    'payroll.preview',
    {},
    payrollMay('payroll.run', (ctx, period) => longRead(ctx, 'payroll.preview', period)),
  );
  serve('payroll.runs', {}, payrollMay('payroll.view', listRuns));
  serve(
    'payroll.run',
    {},
    payrollMay('payroll.view', (ctx, { id }) => getRun(ctx, id)),
  );
  serve(
    'payroll.create',
    {},
    payrollMay('payroll.run', async (ctx, period) => {
      // The lines are worked out anew here and not taken from the caller, so a run cannot be
      // created with amounts that someone sent along. Creating waits for them, and the answer is
      // the run as it reads after that.
      const lines = await longRead(ctx, 'payroll.preview', period);
      return getRun(ctx, createRun(ctx, period, lines));
    }),
  );
  // Wider than the other run channels: whoever may view, prepare or manage gets the warnings, so
  // `payrollMay` with its single payroll permission does not fit.
  serve('payroll.warnings', {}, (ctx, period) => {
    need(ctx, 'payroll.view', 'payroll.run', 'workforce.manage');
    return longRead(ctx, 'payroll.warnings', period);
  });
  serve('payroll.post', {}, payrollMay('payroll.approve', postRun));
  serve('payroll.discard', {}, payrollMay('payroll.run', after(discardRun, done)));
  serve('payroll.setNewPayStart', {}, payrollMay('payroll.run', after(setNewPayStart, done)));
  serve(
    'payroll.payslip',
    {},
    payrollMay('payroll.view', async (ctx, choice) => ({
      html: await longRead(ctx, 'payroll.workshopSlips', { ...choice, stages: fashionOf(ctx).stages }),
    })),
  );
}

/**
 * Unlike the channels for runs, the ones here all carry the `HR` options, with or without a
 * permission of their own.
 */
function registerStatutoryHandlers(): void {
  const view = { ...HR, permission: 'payroll.view' } as const;

  serve('payroll.components', HR, (ctx, filter) => {
    need(ctx, 'payroll.view', 'payroll.run', 'payroll.settings', 'hr.sensitive');
    return listComponents(ctx, filter);
  });
  serve('payroll.saveComponent', { ...HR, permission: 'payroll.settings' }, (ctx, input) => ({
    id: saveComponent(ctx, input),
  }));
  // People may look at their own components without a permission. Setting one, in the next channel
  // but one line of code further, has no such exception, so nobody raises their own pay that way.
  serve('payroll.employeeComponents', HR, (ctx, { user_id }) => {
    needUnlessSelf(ctx, user_id, 'payroll.run', 'hr.sensitive');
    return employeeComponents(ctx, user_id);
  });
  serve('payroll.setEmployeeComponent', HR, (ctx, input) => {
    need(ctx, 'payroll.run', 'hr.sensitive');
    return { id: setEmployeeComponent(ctx, input) };
  });

  serve('payroll.remittancesDue', view, remittancesDue);
  serve('payroll.remittances', view, listRemittances);
  serve('payroll.deductionsHeld', view, deductionsHeld);
  const remit = { ...HR, permission: 'payroll.remit' } as const;
  // `booked` gives what is still outstanding for this remittance, or undefined when nothing is
  // found to be due.
  serve(
    'payroll.remit',
    { ...remit, once: true, booked: (ctx, input) => remittanceDue(ctx, input)?.outstanding },
    (ctx, input) => ({ id: recordRemittance(ctx, input) }),
  );
  serve('payroll.removeRemittance', remit, after(removeRemittance, done));

  // The id comes from the session and not from the input, so there is no way to ask for another
  // person here.
  serve('payroll.mySlips', HR, (ctx) => payslipsFor(ctx, requireUser(ctx).id));
  serve('payroll.slip', HR, async (ctx, choice) => ({ html: (await allowedPayslips(ctx, choice)).html }));
  serve('payroll.slipPdf', HR, async (ctx, choice) => {
    const { name, html } = await allowedPayslips(ctx, choice);
    return offerPdf(msg('shell.files.payslip'), name, html);
  });
  // Registered with `handle` because it needs the app itself, for the notification center, and so
  // it makes its own service context and checks the permissions by hand.
  handle('payroll.emailSlips', HR, async (app, { run_id }) => {
    const ctx = app.serviceContext();
    need(ctx, 'payroll.approve', 'payroll.run');
    const { messages, missing } = await longRead(ctx, 'payroll.slipEmails', {
      run_id,
      stages: fashionOf(ctx).stages,
    });
    // Comes before the queue is touched: without an email transport, or with one switched off,
    // nothing is left waiting. The slips have been read by then, so an error in them shows first.
    if (!getTransport(ctx, 'email')?.is_enabled) {
      throw new AppError(
        'channel_off',
        msg('errors.sales.value_not_set_up_yet_switch', { channel: 'email' }),
      );
    }
    // One transaction, so an error in the middle leaves no half of the staff queued. Messages for
    // which the queue answers null are not counted: of five with one null, `queued` is 4.
    const queued = ctx.db.transaction(
      () => messages.filter((message) => queueOrRetryMessage(ctx, message) !== null).length,
    );
    // Only after the transaction, when the messages are there to be sent.
    app.notificationCenter.flushSoon();
    return { queued, missing };
  });
  serve('payroll.rulesPreview', HR, (ctx, pay) => {
    need(ctx, 'payroll.view', 'payroll.settings', 'hr.manage');
    return rulesPreview(ctx, pay);
  });
}

/** Whoever manages the workshop may do with a run what each payroll permission allows. */
function payrollMay<Data, Answer>(
  permission: PermissionCode,
  service: (ctx: ServiceContext, data: Data) => Answer,
) {
  return (ctx: ServiceContext, data: Data): Answer => {
    // Either permission will do. The check runs before the service is called, also for services
    // that answer with a promise.
    need(ctx, permission, 'workforce.manage');
    return service(ctx, data);
  };
}

/** The codes count only as they are written: a group wildcard such as "hr.*" does not open attendance. */
function assertSeesAttendance(ctx: ServiceContext): void {
  const { is_super_admin, permissions } = requireUser(ctx);
  // The match is literal, so "*" has to be listed like any other code.
  const codes = ['*', 'workforce.view', 'attendance.view', 'hr.view'];
  if (!is_super_admin && !permissions.some((code) => codes.includes(code))) throw forbidden();
}

/**
 * Both the page and the PDF take their slips from here, so the two cannot differ in whom they let
 * in. What `whosePayslips` returns goes on to the read, not the `user_id` that was asked for, and
 * it is settled before the read starts.
 */
function allowedPayslips(ctx: ServiceContext, { run_id, user_id }: ChannelData<'payroll.slip'>) {
  return longRead(ctx, 'payroll.slips', {
    run_id,
    user_id: whosePayslips(ctx, run_id, user_id),
    stages: fashionOf(ctx).stages,
  });
}
