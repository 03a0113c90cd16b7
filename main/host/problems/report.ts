import { BUILD } from '../../../shared/build.ts';

export type ProblemKind = 'main' | 'child-process' | 'renderer' | 'native' | 'manual' | 'startup';

/** Where a problem happened. Nothing of it is sure to be known: the books may not even be open. */
export interface Circumstances {
  app_version: string;
  device_id: string;
  device_name: string | null;
  org_code: string | null;
  organization_name: string | null;
  account_email: string | null;
  business_type: string | null;
}

/** What support receives. */
export interface SentReport extends Circumstances {
  kind: ProblemKind;
  summary: string;
  detail: string;
  occurred_at: string;
  os: string;
  /** What the person was doing, in their words. */
  note: string | null;
  contact_email: string | null;
  log_tail: string;
}

export interface ProblemReport extends SentReport {
  id: string;
  /** It may be sent: a person agreed, or only the connection was missing. */
  approved?: true;
  sent_reference?: string | null;
  sent_at?: string;
}

const SUMMARY_LIMIT = 300;
const DETAIL_LIMIT = 20_000;
const MAIL_DETAIL_LIMIT = 1200;

export function summarise(error: unknown): { summary: string; detail: string } {
  if (error instanceof Error) {
    const name = error.name && error.name !== 'Error' ? `${error.name}: ` : '';
    const summary = `${name}${error.message || 'Unknown error'}`;
    return {
      summary: summary.slice(0, SUMMARY_LIMIT),
      detail: tellWithCauses(error, summary).slice(0, DETAIL_LIMIT),
    };
  }
  const text = typeof error === 'string' ? error : ((error && JSON.stringify(error)) ?? 'Unknown error');
  const detail = String(text || 'Unknown error');
  return {
    summary: detail.split('\n', 1)[0]!.slice(0, SUMMARY_LIMIT),
    detail: detail.slice(0, DETAIL_LIMIT),
  };
}

/** What people are told is often only the last in a row of errors; the first one helps support. */
function tellWithCauses(error: Error, summary: string): string {
  const stack = error.stack || summary;
  return error.cause instanceof Error
    ? `${stack}\nCaused by: ${error.cause.stack ?? error.cause.message}`
    : stack;
}

/** The report as a person reads it in a saved file. */
export function reportText(report: ProblemReport): string {
  return [
    'Zorvaline problem report',
    '',
    `What happened: ${report.summary}`,
    `Kind: ${report.kind}`,
    `When: ${report.occurred_at}`,
    '',
    `Business code: ${known(report.org_code)}`,
    `Business: ${known(report.organization_name)}`,
    `Account: ${known(report.account_email)}`,
    `Business type: ${known(report.business_type)}`,
    `Device ID: ${known(report.device_id)}`,
    `Device: ${known(report.device_name)}`,
    `Version: ${known(report.app_version)}`,
    `System: ${known(report.os)}`,
    ...(report.note ? ['', 'What the person was doing:', report.note] : []),
    '',
    'Details:',
    report.detail,
    '',
    'Log (end):',
    report.log_tail,
  ].join('\n');
}

/** Mail programs cut long links, so the log is left to the saved file. */
export function reportMail(report: ProblemReport): string {
  const subject = `Problem report: ${report.summary}`.slice(0, 150);
  const body = [
    `What happened: ${report.summary}`,
    `When: ${report.occurred_at}`,
    `Business code: ${known(report.org_code)}`,
    `Business: ${known(report.organization_name)}`,
    `Device ID: ${known(report.device_id)}`,
    `Version: ${known(report.app_version)} on ${known(report.os)}`,
    '',
    'What I was doing:',
    '',
    '',
    '(Please attach the saved report file.)',
    '',
    'Details:',
    report.detail.slice(0, MAIL_DETAIL_LIMIT),
  ].join('\n');
  return `mailto:${BUILD.supportAddress}?subject=${encode(subject)}&body=${encode(body)}`;
}

const known = (value: string | null) => value || 'not known';

/** A cut through the middle of a sign leaves half of it, which no address can carry. */
const encode = (text: string) => encodeURIComponent(text.toWellFormed());
