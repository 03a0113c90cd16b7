/*
 * Wording for print results: two texts are fixed at load, and a failure's message is built from
 * its error.
 */
import { english } from '../../../shared/i18n/english.ts';
import type { PrintOutcome } from '../../platform/platform.ts';

export const SENT: PrintOutcome = { ok: true, message: english('errors.print_problem.sent') };

export const NOT_ACCEPTED = english('errors.print_problem.not_accepted');

export function couldNotPrint(error: unknown): PrintOutcome {
  // An empty message, or a thrown value that is no Error, gets the general reason.
  const reason = (error instanceof Error && error.message) || english('errors.print_problem.printing_failed');
  return { ok: false, message: english('errors.print_problem.could_not_print', { reason }) };
}
