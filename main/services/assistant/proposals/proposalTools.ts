/*
 * Turns each proposal kind into a `propose_` tool, through which the model's input ends up as a
 * stored draft and a card. A run passes from the kind's own build to the schema of its IPC channel
 * and then to saveProposal, and the first refusal ends it. BY_KIND finds the same kinds again by
 * the key that is stored with a draft.
 */
import { schemaFor } from '../../../ipc/schemas/index.ts';
import { type AiTool, needs, partIsOn, ToolRefused } from '../tools/tool.ts';
import { purchaseOrder, reorderBatch } from './buyingKinds.ts';
import { campaign } from './campaign.ts';
import type { ProposalKind } from './kind.ts';
import { paymentReminder } from './paymentReminder.ts';
import { priceChange, promotion, stockAdjustment } from './productKinds.ts';

const KINDS = [
  purchaseOrder,
  reorderBatch,
  promotion,
  stockAdjustment,
  priceChange,
  paymentReminder,
  campaign,
];

export const BY_KIND: ReadonlyMap<string, ProposalKind> = new Map(KINDS.map((kind) => [kind.kind, kind]));

/** What the kind's channel would object to in a payload. */
export function schemaProblem({ channel }: ProposalKind, payload: unknown): string | undefined {
  // Words the first issue alone, with its path joined by dots, such as lines.0.quantity; a valid
  // payload gives undefined.
  const issue = schemaFor(channel).safeParse(payload).error?.issues[0];
  return issue && (issue.path.length > 0 ? `${issue.message} (${issue.path.join('.')})` : issue.message);
}

/** They only store a draft. Nothing else changes until a person approves it. */
export const PROPOSAL_TOOLS: readonly AiTool[] = KINDS.map((kind) => ({
  name: `propose_${kind.kind}`,
  description: kind.description,
  schema: kind.schema,
  available: (ctx) =>
    ctx.saveProposal !== undefined &&
    (!kind.part || partIsOn(ctx, kind.part)) &&
    needs(kind.permission, kind.module)(ctx),
  async run(ctx, input) {
    if (!ctx.saveProposal) throw new ToolRefused('not_allowed', 'Drafts cannot be made here.');
    // people goes back with the answer and is kept out of the stored draft.
    const { people, ...draft } = await kind.build(ctx, input);
    // Comes before saveProposal, so a payload that the channel would reject is not stored.
    const problem = schemaProblem(kind, draft.payload);
    if (problem)
      throw new ToolRefused('invalid', `The draft would not pass the screen’s own checks: ${problem}.`);
    const card = ctx.saveProposal({ ...draft, kind: kind.kind });
    return {
      label: `Drafted: ${draft.title}`,
      data: {
        draft: card.id,
        status: 'waiting for a person to approve it; nothing has been done yet',
        what: draft.title,
        lines: card.lines,
      },
      people,
      proposal: card,
    };
  },
}));
