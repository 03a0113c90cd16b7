/*
 * Builds what the assistant's tools work with: a way to call channels as the asker, their
 * permissions and reports, the day in the shop's time zone, and a way to save drafts where that is
 * on. Rights are taken from the asker once, when the context is made.
 */
import { localDate } from '../../../shared/days.ts';
import { hasPermission } from '../../../shared/permissions/hasPermission.ts';
import { availableReports } from '../../../shared/reports/access.ts';
import type { ServiceContext } from '../../context.ts';
import { requireUser } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import { type CallChannel, channelCaller, isNotAllowed } from './callChannel.ts';
import { createProposal, type ProposalSource, proposalCard } from './proposals/store.ts';
import { type ToolContext, ToolRefused } from './tools/tool.ts';

/** What the tools of one answer run with: the asker's rights and branch, whoever else is served meanwhile. */
export function toolContext(app: AppContext, ctx: ServiceContext, source?: ProposalSource): ToolContext {
  const asker = requireUser(ctx);
  const settings = app.settings();
  const modules = app.modules();
  // With active branches 1 and 2, somebody assigned only to 1 is pinned to their current branch;
  // somebody with both is not.
  const isElsewhere = ctx.db
    .prepare<{ id: number }>('SELECT id FROM branches WHERE is_active = 1 AND deleted_at IS NULL')
    .all()
    .some(({ id }) => !asker.branch_ids.includes(id));
  const can: ToolContext['can'] = (permission) =>
    hasPermission(asker.permissions, permission, asker.is_super_admin);
  const reports = can('reports.view')
    ? availableReports(modules, asker.permissions, asker.is_super_admin)
    : [];

  const call: CallChannel = (channel, payload) =>
    app.withRequest(async () => {
      // Set anew for each call, within its own request, so the channel judges it by the asker's
      // rights.
      app.setSession(asker);
      try {
        return await channelCaller(app)(channel, payload);
      } catch (error) {
        // Only a refusal over rights becomes ToolRefused, which the relay is told about as not
        // allowed; other errors pass through unchanged.
        throw isNotAllowed(error)
          ? new ToolRefused('not_allowed', 'This person’s role does not include it.')
          : error;
      }
    });

  return {
    call,
    can,
    moduleOn: (module) => modules[module],
    settings,
    today: localDate(Date.now(), settings.timezone),
    pinnedBranch: !asker.is_super_admin && isElsewhere ? asker.branch_id : null,
    reports,
    saveProposal:
      source && modules.ai_intelligence
        ? (draft) => proposalCard(ctx, createProposal(ctx, draft, source))
        : undefined,
  };
}
