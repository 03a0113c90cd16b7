import { BUILD } from '../../../shared/build.ts';
import { platform } from '../../platform/platform.ts';
import type { Dialogs } from '../shell/dialogs.ts';
import type { CrashReports } from './crashReports.ts';
import { type ProblemReport, reportMail, reportText } from './report.ts';

const WHAT_IS_SENT =
  'The report contains what went wrong, the app version, this computer’s device ID, your business code and name, and the end of the app’s technical log. It does not include your customers, products or sales.';

const SEND_QUESTION = `Send a report to Zorvaline support (${BUILD.supportAddress})?`;

export type OfferReason = 'last-time' | 'reopened' | 'repeated';

export interface ReportDialogs {
  /** Asks whether the waiting reports may be sent; at most one such question is open. */
  offerReports(reason: OfferReason): Promise<void>;
  sendNow(report: ProblemReport): Promise<void>;
  emailInstead(report: ProblemReport): Promise<void>;
  reportProblemFromMenu(): Promise<void>;
}

export function createReportDialogs(reports: CrashReports, { ask }: Pick<Dialogs, 'ask'>): ReportDialogs {
  let offering = false;

  async function offerReports(reason: OfferReason): Promise<void> {
    const waiting = reports.awaitingConsent();
    const [newest, ...others] = waiting;
    if (offering || !newest) return;
    if (reports.sendsAutomatically()) {
      await reports.sendPending({ all: true });
      return;
    }
    offering = true;
    try {
      const buttons = ['Send report', 'Email it instead', 'Not now', 'Don’t send'] as const;
      const { button, checked } = await ask({
        kind: 'warning',
        title: 'Send a problem report?',
        message: offerMessage(reason, waiting.length),
        detail: `${newest.summary}\n\n${SEND_QUESTION} ${WHAT_IS_SENT}`,
        buttons: [...buttons],
        defaultButton: 0,
        cancelButton: 2,
        checkbox: 'Always send problem reports automatically',
      });
      if (checked) reports.setSendsAutomatically(true);
      switch (buttons[button]) {
        case 'Send report':
          void sendQuietly(others);
          await sendNow(newest);
          break;
        case 'Email it instead':
          await emailInstead(newest);
          break;
        case 'Don’t send':
          for (const { id } of waiting) reports.discard(id);
          break;
      }
    } catch (error) {
      platform().log.warn('The problem reports could not be offered', error);
    } finally {
      offering = false;
    }
  }

  async function sendQuietly(others: ProblemReport[]): Promise<void> {
    for (const { id } of others) await reports.send(id);
  }

  async function sendNow(report: ProblemReport): Promise<void> {
    const result = await reports.send(report.id);
    if (result.ok) {
      await ask({
        kind: 'info',
        title: 'Report sent',
        message: 'Thank you. Zorvaline support has your report.',
        detail: result.reference
          ? `Your reference is ${result.reference}. Quote it if you contact ${BUILD.supportAddress}.`
          : undefined,
        ...CLOSE_ONLY,
      });
    } else if (result.retry) {
      await ask({
        kind: 'info',
        title: 'Report saved',
        message: 'Zorvaline could not be reached just now.',
        detail:
          'The report is saved on this computer and will be sent automatically when the connection is back.',
        ...CLOSE_ONLY,
      });
    } else {
      const { button } = await ask({
        kind: 'warning',
        title: 'Report not sent',
        message: 'The report could not be sent from the app.',
        detail: `${result.error}\n\nYou can save it and email it to ${BUILD.supportAddress} instead.`,
        buttons: ['Email it instead', 'Close'],
        defaultButton: 0,
        cancelButton: 1,
      });
      if (button === 0) await emailInstead(report);
    }
  }

  async function emailInstead(report: ProblemReport): Promise<void> {
    const stamp = report.occurred_at.slice(0, 19).replace(/[:T]/g, '-');
    try {
      const { path } = await platform().saveFile({
        title: 'Save the problem report',
        suggestedName: `Zorvaline-problem-report-${stamp}.txt`,
        contents: reportText(report),
      });
      if (path) await platform().revealFile(path);
    } catch (error) {
      platform().log.warn('The problem report could not be saved as a file', error);
    }
    await platform().openExternal(reportMail(report));
  }

  async function reportProblemFromMenu(): Promise<void> {
    const report = reports.record('manual', 'Reported from the Help menu');
    if (!report) return;
    const { button } = await ask({
      kind: 'question',
      title: 'Report a problem',
      message: SEND_QUESTION,
      detail: `${WHAT_IS_SENT}\n\nTo describe what happened in your own words, choose “Write an email”: the report is saved as a file for you to attach.`,
      buttons: ['Send report', 'Write an email', 'Cancel'],
      defaultButton: 0,
      cancelButton: 2,
    });
    if (button === 0) return sendNow(report);
    if (button === 1) await emailInstead(report);
    reports.discard(report.id);
  }

  return { offerReports, sendNow, emailInstead, reportProblemFromMenu };
}

const CLOSE_ONLY = { buttons: ['OK'], defaultButton: 0, cancelButton: 0 };

function offerMessage(reason: OfferReason, count: number): string {
  if (reason === 'reopened') {
    return 'Zorvaline’s window stopped working and has been reopened. Nothing you saved was lost.';
  }
  if (reason === 'repeated') {
    return 'Zorvaline’s window keeps stopping. Please restart Zorvaline, and send this report so support can fix it.';
  }
  return count > 1 ? `Zorvaline ran into a problem (${count} reports).` : 'Zorvaline ran into a problem.';
}
