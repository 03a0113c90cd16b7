/** A document's way through its approval levels, for the document's own screen and for the inbox. */

export { ApprovalSteps } from './ApprovalSteps.tsx';
export { ApprovalTrail } from './ApprovalTrail.tsx';
export { approvalAmount } from './approvalAmount.ts';
export { approvalOutcome } from './approvalOutcome.ts';
