/*
 * Binds the stock issue services to their channels, with the module and permission each one asks
 * for, and registers issues as an approval area. Changes run through `withIssue`, or through
 * `saveIssue`, and answer with the issue read afresh; heavy reads go through `longRead`.
 */
import type { ServiceContext } from '../../../context.ts';
import { serve } from '../../../ipc/registry.ts';
import { longRead } from '../../../platform/longReads/longRead.ts';
import { registerArea } from '../../approvals/areas.ts';
import { documentPaper } from '../../printing/documentPaper.ts';
import { approveIssue, issueArea, rejectIssue } from './approval.ts';
import { issueStock, receiveIssue, returnToStore } from './handOver.ts';
import { counts, getIssue, listIssues } from './issues.ts';
import { cancelIssue, saveIssue, saveIssueCustomFields } from './requests.ts';
import { issueVoucher } from './voucher.ts';

export function registerStockIssueHandlers(): void {
  // The services ask for any one of the four permissions.
  const see = { module: 'inventory' } as const;
  // `as const` keeps the permission a literal type, so a mistyped code does not widen to a plain
  // string.
  const request = { ...see, permission: 'inventory.issue.request' } as const;
  const approve = { ...see, permission: 'inventory.issue.approve' } as const;
  const issue = { ...see, permission: 'inventory.issue.issue' } as const;
  const receive = { ...see, permission: 'inventory.issue.receive' } as const;

  // Most columns are worked out, for every issue before they can be sorted.
  serve('stockIssues.list', see, (ctx, query) =>
    query?.sort ? longRead(ctx, 'stockIssues.list', query) : listIssues(ctx, query),
  );
  serve('stockIssues.counts', see, counts);
  serve('stockIssues.get', see, (ctx, { id }) => getIssue(ctx, id));
  serve('stockIssues.items', request, (ctx, query) => longRead(ctx, 'stockIssues.items', query));
  // Cannot use `withIssue`: a new issue has no id in its input, so the id comes from what
  // `saveIssue` returns.
  serve('stockIssues.save', { ...request, once: true }, (ctx, input) => getIssue(ctx, saveIssue(ctx, input)));
  serve('stockIssues.saveCustomFields', see, withIssue(saveIssueCustomFields));
  serve('stockIssues.approve', approve, withIssue(approveIssue));
  serve('stockIssues.reject', approve, withIssue(rejectIssue));
  serve('stockIssues.cancel', request, withIssue(cancelIssue));
  serve('stockIssues.issue', issue, withIssue(issueStock));
  serve('stockIssues.receive', receive, withIssue(receiveIssue));
  // A return leaves the status as it was, so the status would not stop a repeat: 2 sent twice
  // would bring back 4 if that much was left. Issuing and receiving change the status and refuse a
  // second run.
  serve('stockIssues.returnToStore', { ...issue, once: true }, withIssue(returnToStore));
  serve('stockIssues.voucher', see, (ctx, { id }) =>
    issueVoucher(ctx, id, documentPaper(ctx, 'stock_issue')),
  );
  // The name must match the one that `approval.ts` passes to `startApproval` and `pendingFor`.
  registerArea('stock_issue', issueArea);
}

/** Answers a change with the issue as it is afterwards. */
function withIssue<Input extends { id: number }>(change: (ctx: ServiceContext, input: Input) => void) {
  // `change` must finish synchronously, since its result is not awaited: the issue would otherwise
  // be read before the change. If it throws, nothing is read.
  return (ctx: ServiceContext, input: Input) => {
    change(ctx, input);
    return getIssue(ctx, input.id);
  };
}
