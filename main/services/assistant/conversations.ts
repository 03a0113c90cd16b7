/** A person's questions and the answers to them. They stay on this computer. */

import { msg } from '../../../shared/i18n/descriptor.ts';
import { isPlainObject } from '../../../shared/settings/merge.ts';
import type { ServiceContext } from '../../context.ts';
import type { Tables } from '../../db/tables.ts';
import { now, uuid } from '../../db/time.ts';
import { notFound, requireUser } from '../../errors.ts';
import { parseJson } from '../../json.ts';
import type { MaskState } from './masker.ts';
import type { AiMessage, ConversationRow } from './records.ts';
import type { RelayMessage, RelayPart } from './relay.ts';

type Conversation = Tables['ai_conversations'];

/**
 * A turn is a question and its answer, so history reads up to 24 rows.
 */
const HISTORY_TURNS = 12;

export function createConversation(ctx: ServiceContext, firstQuestion: string): Conversation {
  // Line breaks and runs of spaces become single spaces before the cut at 80. The cut can split an
  // emoji in two, and toWellFormed replaces the half that is left, so the stored title is valid
  // text.
  const title = firstQuestion.replace(/\s+/g, ' ').trim().slice(0, 80).toWellFormed();
  const at = now();
  return ctx.db
    .prepare<Conversation>(
      'INSERT INTO ai_conversations (uuid, user_id, title, created_at, updated_at) VALUES (?, ?, ?, ?, ?) RETURNING *',
    )
    .get(uuid(), requireUser(ctx).id, title, at, at)!;
}

/** Somebody else's conversation is refused like one that does not exist. */
export function ownConversation(ctx: ServiceContext, id: number): Conversation {
  // Id, owner and deletion are tested in one query, so the caller cannot tell from the error which
  // of them failed.
  const conversation = ctx.db
    .prepare<Conversation>(
      'SELECT * FROM ai_conversations WHERE id = ? AND user_id = ? AND deleted_at IS NULL',
    )
    .get(id, requireUser(ctx).id);
  if (!conversation) throw notFound(msg('errors.ai.conversation_not_found'));
  return conversation;
}

/**
 * Latest activity comes first; the id settles the order of conversations touched at the same
 * moment.
 */
export function listConversations(ctx: ServiceContext): ConversationRow[] {
  return ctx.db
    .prepare<ConversationRow>(
      `SELECT id, title, created_at, updated_at FROM ai_conversations
       WHERE user_id = ? AND deleted_at IS NULL ORDER BY updated_at DESC, id DESC`,
    )
    .all(requireUser(ctx).id);
}

export function renameConversation(ctx: ServiceContext, { id, title }: { id: number; title: string }): void {
  // The update below filters by id alone, so this check is what keeps other people's conversations
  // out of reach. The time of the last update is left alone, and a renamed conversation keeps its
  // place in the list.
  ownConversation(ctx, id);
  ctx.db.prepare('UPDATE ai_conversations SET title = ? WHERE id = ?').run(title, id);
}

/** Its messages go with it; its drafts stay. */
export function deleteConversation(ctx: ServiceContext, id: number): void {
  // Here too the ownership check must come first, as the delete goes by id alone.
  ownConversation(ctx, id);
  ctx.db.prepare('DELETE FROM ai_conversations WHERE id = ?').run(id);
}

/** An unreadable state counts as empty: new aliases hide the names just as well. */
export function maskState({ mask_json }: Conversation): Partial<MaskState> {
  const state = parseJson(mask_json);
  return isPlainObject(state) ? state : {};
}

/**
 * Does not check the owner: callers must have the conversation from ownConversation or
 * createConversation.
 */
export function saveMaskState(ctx: ServiceContext, id: number, state: MaskState): void {
  ctx.db.prepare('UPDATE ai_conversations SET mask_json = ? WHERE id = ?').run(JSON.stringify(state), id);
}

/**
 * The content is what the person sees, and the parts are what the relay gets.
 */
type NewMessage = Pick<AiMessage, 'role' | 'content' | 'status'> & { turnId: string; parts: RelayPart[] };

/**
 * Also moves the conversation to the top of the list by giving it the message's own time. The two
 * writes belong together, so call it inside a transaction, and only for a conversation whose owner
 * has been checked.
 */
export function addMessage(ctx: ServiceContext, conversationId: number, message: NewMessage): AiMessage {
  const at = now();
  const { turnId, role, content, parts, status } = message;
  ctx.db.prepare('UPDATE ai_conversations SET updated_at = ? WHERE id = ?').run(at, conversationId);
  return toMessage(
    ctx.db
      .prepare<MessageRow>(
        `INSERT INTO ai_messages (conversation_id, turn_id, role, content, model_content, status, created_at)
         VALUES (?, ?, ?, ?, ?, ?, ?) RETURNING *`,
      )
      .get(conversationId, turnId, role, content, JSON.stringify(parts), status, at)!,
  );
}

export type Tokens = { input: number; output: number };

/** `parts` is what goes back to the relay with the next question: the masked words alone. */
export function storeAnswer(
  ctx: ServiceContext,
  answer: AiMessage,
  parts: RelayPart[],
  tokens: Tokens,
): void {
  // Overwrites the row that addMessage made when the question came in, so an answer keeps its id
  // and its place after the question.
  ctx.db
    .prepare(
      `UPDATE ai_messages SET content = ?, model_content = ?, steps_json = ?, charts_json = ?, status = ?,
         error_code = ?, input_tokens = ?, output_tokens = ? WHERE id = ?`,
    )
    .run(
      answer.content,
      JSON.stringify(parts),
      JSON.stringify(answer.steps),
      JSON.stringify(answer.charts),
      answer.status,
      answer.error_code,
      tokens.input,
      tokens.output,
      answer.id,
    );
}

/** For answers that nobody is writing any more, as after a restart. */
export function markCutOffAnswers(ctx: ServiceContext, conversationId: number): void {
  // Call it only when no answer is being written here, since a live one has the same status in the
  // table.
  ctx.db
    .prepare(`UPDATE ai_messages SET status = 'stopped' WHERE conversation_id = ? AND status = 'streaming'`)
    .run(conversationId);
}

export function listMessages(ctx: ServiceContext, conversationId: number): AiMessage[] {
  return ctx.db
    .prepare<MessageRow>('SELECT * FROM ai_messages WHERE conversation_id = ? ORDER BY id')
    .all(conversationId)
    .map(toMessage);
}

/**
 * The table's own types for role and status are narrowed to the values that AiMessage allows.
 */
type MessageRow = Tables['ai_messages'] & Pick<AiMessage, 'role' | 'status'>;

function toMessage(row: MessageRow): AiMessage {
  const { id, role, content, status, error_code, created_at } = row;
  // Anything but a list counts as an empty one, so a damaged column costs the steps or charts and
  // not the whole message.
  const list = (json: string) => {
    const value = parseJson(json);
    return Array.isArray(value) ? value : [];
  };
  return {
    id,
    role,
    content,
    steps: list(row.steps_json),
    charts: list(row.charts_json),
    status,
    error_code,
    created_at,
  };
}

/** The last exchanges before a message, as the relay reads them. Failed answers are left out. */
export function history(ctx: ServiceContext, conversationId: number, beforeId: number): RelayMessage[] {
  // Sorting downwards makes the limit keep the newest rows; reversing then restores the order in
  // which they were said.
  const messages = ctx.db
    .prepare<MessageRow>(
      `SELECT role, model_content FROM ai_messages
       WHERE conversation_id = ? AND id < ? AND status IN ('done', 'stopped') ORDER BY id DESC LIMIT ?`,
    )
    .all(conversationId, beforeId, HISTORY_TURNS * 2)
    .reverse()
    .flatMap(({ role, model_content }): RelayMessage[] => {
      const content = parseJson(model_content);
      // An empty list of parts, as a new answer has, adds no message. A row can also hold an
      // object with several messages, which are put in one after another.
      if (Array.isArray(content)) return content.length > 0 ? [{ role, content }] : [];
      return isPlainObject(content) && Array.isArray(content.messages) ? content.messages : [];
    });
  // The result must open with a question. With 13 questions and 12 usable answers, the limit of 24
  // drops the very first question, and its orphaned answer is dropped here.
  const firstQuestion = messages.findIndex(({ role }) => role === 'user');
  return firstQuestion < 0 ? [] : messages.slice(firstQuestion);
}
