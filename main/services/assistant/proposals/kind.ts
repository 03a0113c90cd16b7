import type { ModuleKey } from '../../../../shared/business/modules.ts';
import { english } from '../../../../shared/i18n/english.ts';
import type { PermissionCode } from '../../../../shared/permissions/catalog.ts';
import type { Tables } from '../../../db/tables.ts';
import type { ChannelAnswer } from '../../../ipc/answers.ts';
import type { Channel } from '../../../ipc/contract.ts';
import type { ChannelInput } from '../../../ipc/schemas/index.ts';
import type { CallChannel } from '../callChannel.ts';
import type { Person } from '../personalData.ts';
import { text } from '../tools/input.ts';
import { moneyOf } from '../tools/shaping.ts';
import {
  type AssistantPart,
  field,
  type InputSchema,
  type NewDraft,
  type ToolContext,
  type ToolInput,
} from '../tools/tool.ts';

type BuiltDraft<Payload, Check> = Omit<NewDraft, 'kind' | 'payload' | 'check'> & {
  payload: Payload;
  check?: Check;
  /** Those whom its title and lines name. */
  people?: Person[];
};

type Kind<Payload, Answer, Check> = {
  kind: string;
  /** The part of the assistant that drafts it, where the business switches that on by itself. */
  part?: AssistantPart;
  /** Both the asker and the approver need these. */
  module: ModuleKey;
  permission: PermissionCode;
  /** The screen that its card opens. */
  route: string;
  /** Its goods may have gone before their shelf was counted, which the channel then asks the approver. */
  asksBeforeCount?: true;
  description: string;
  schema: InputSchema;
  build(ctx: ToolContext, input: ToolInput): Promise<BuiltDraft<Payload, Check>>;
  /** Why the draft no longer fits, read as the approver. */
  stale?(call: CallChannel, check: Check, payload: Payload, today: string): Promise<string | undefined>;
  /** The reference of what the approval made. It throws when the channel answered but did not do the work. */
  result?(answer: Answer, payload: Payload): string | undefined;
};

/** One kind of change that the assistant may propose. Approval runs `channel` with the drafted payload. */
export type ProposalKind = Kind<object, unknown, object> & { channel: Channel };

/** Checks a kind against the input and the answer of its channel. */
export function proposalKind<C extends Channel, Check extends object>(
  channel: C,
  kind: Kind<NoInfer<ChannelInput<C> & object>, NoInfer<ChannelAnswer<C>>, Check>,
): ProposalKind {
  return { ...kind, channel };
}

export const MOST_LINES = 50;
export const NOTE = field.text('Why, in a sentence: shown to whoever approves it.');
export const PRODUCT = field.text('Product name, SKU or number.');
export const VARIANT = field.text(
  'Which size, colour or other variant, for a product that comes in several.',
);
export const WAREHOUSE = field.text('Which warehouse, where the business has several.');

export const linesOf = (items: InputSchema) => ({ type: 'array', minItems: 1, maxItems: MOST_LINES, items });
/** A card is read by people, so its amounts are written as on the screens. */
export const cardMoney = (ctx: ToolContext) => moneyOf(ctx, ctx.settings.locale);

export const rationaleOf = (input: ToolInput) => text(input.reason, 500);

/** A product in stock is only switched off when somebody deletes it. */
export function whyNotSold({ name, deleted_at, is_active }: Tables['products']): string | undefined {
  if (deleted_at) return english('errors.stored.draft_deleted', { name });
  if (!is_active) return english('errors.stored.draft_switched_off', { name });
}
