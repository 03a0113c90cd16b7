import type { PrintOutcome } from '../platform.ts';

export const SENT: PrintOutcome = { ok: true, message: 'Sent to printer' };

export const NOT_ACCEPTED = 'The printer did not accept the job';

export function couldNotPrint(error: unknown): PrintOutcome {
  const reason = error instanceof Error && error.message;
  return { ok: false, message: `Could not print: ${reason || 'Printing failed'}` };
}
