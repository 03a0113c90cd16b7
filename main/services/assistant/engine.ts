/*
 * Takes questions, has the answers written in the background and reports on them while they grow.
 * A question and an empty answer are stored in one transaction; once that is committed, a
 * LiveAnswer does the writing and is held in memory by conversation. Polls read that live answer
 * while it is there and the stored messages afterwards. Each method that takes a conversation from
 * a request checks its owner before anything else is done with it.
 */
import { msg } from '../../../shared/i18n/descriptor.ts';
import { aiPreferences } from '../../../shared/insights/preferences.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError, notFound, requireUser } from '../../errors.ts';
import type { AppContext } from '../../host/context.ts';
import type { ChannelData } from '../../ipc/schemas/index.ts';
import { platform } from '../../platform/platform.ts';
import { LiveAnswer } from './answer.ts';
import { toolContext } from './askerScope.ts';
import {
  addMessage,
  createConversation,
  deleteConversation,
  history,
  listConversations,
  listMessages,
  markCutOffAnswers,
  maskState,
  ownConversation,
  saveMaskState,
} from './conversations.ts';
import { Masker } from './masker.ts';
import { codesOfGoods, directory } from './personalData.ts';
import { proposalsByMessage } from './proposals/store.ts';
import type { AiConversation, AiMessage, AssistantAnswers, ConversationRow } from './records.ts';
import { dropStatusCache, NO_RELAY, newTurnId, type RelayPart, relayFor } from './relay.ts';
import { contextLines, screenNote } from './relayContext.ts';

/** How long a finished answer stays in memory, with the failure's message that is not stored. */
const KEEP_ANSWER_MS = 30_000;

/** Writes answers in the background while the screens poll for them. */
class AiEngine {
  #app: AppContext;
  /** By conversation id. */
  #live = new Map<number, LiveAnswer>();

  constructor(app: AppContext) {
    this.#app = app;
  }

  running(conversationId: number): boolean {
    // False for a finished answer that is still in memory, and for a conversation that has none.
    return this.#live.get(conversationId)?.done === false;
  }

  /** Stores the question and an empty answer, and returns before the answer is written. */
  send(ctx: ServiceContext, input: ChannelData<'ai.send'>): AssistantAnswers['ai.send'] {
    const app = this.#app;
    // These refusals come before the transaction, so a question that cannot be sent leaves no
    // conversation behind.
    const { consented, features } = aiPreferences(app.settings().ai);
    if (!consented) throw new AppError('ai_not_enabled', msg('errors.ai.not_enabled'), undefined, 403);
    if (!features.assistant) throw new AppError('ai_chat_off', msg('errors.ai.chat_off'), undefined, 403);
    const relay = relayFor(app);
    if (!relay) throw new AppError(NO_RELAY, msg('errors.ai.no_relay'), undefined, 503);

    // Conversation, question, empty answer and aliases are stored together or not at all.
    return ctx.db.transaction(() => {
      const conversation = input.conversation_id
        ? ownConversation(ctx, input.conversation_id)
        : createConversation(ctx, input.text);
      const conversationId = conversation.id;
      // Comes after the ownership check, so nobody learns that another person's conversation is
      // busy.
      if (this.running(conversationId))
        throw new AppError('ai_busy', msg('errors.ai.busy_here'), undefined, 409);

      // Starts from the conversation's stored aliases, so a person who was Customer 1 in an
      // earlier question is Customer 1 again.
      const masker = new Masker(maskState(conversation), directory(ctx.db), codesOfGoods(ctx.db));
      const turnId = newTurnId('t');
      const parts: RelayPart[] = [{ type: 'text', text: masker.text(input.text) }];
      const add = (message: Pick<AiMessage, 'role' | 'content' | 'status'>, parts: RelayPart[]) =>
        addMessage(ctx, conversationId, { ...message, turnId, parts });
      // The question goes in before the answer and so has the lower id. Its id is the bound for
      // history below, which keeps both new rows out and lets the question be added once, at the
      // end.
      const question = add({ role: 'user', content: input.text, status: 'done' }, parts);
      const answer = add({ role: 'assistant', content: '', status: 'streaming' }, []);
      // Now too: after a crash, the stored question's aliases must not be handed to other people.
      saveMaskState(ctx, conversationId, masker.snapshot());

      const asker = requireUser(ctx);
      const tools = toolContext(app, ctx, { conversationId, messageId: answer.id });
      const context = [contextLines(asker, tools, input.language), screenNote(input.context, masker)];
      const live = new LiveAnswer(answer, {
        ctx,
        conversationId,
        turnId,
        relay,
        masker,
        tools,
        context: context.filter(Boolean).join('\n'),
        messages: [...history(ctx, conversationId, question.id), { role: 'user', content: parts }],
      });
      // The relay is called only after the commit, so a transaction that is rolled back sends
      // nothing.
      ctx.db.afterCommit(() => void app.inBackground(() => this.#write(conversationId, live)));
      return { conversation_id: conversationId, question, answer };
    });
  }

  async #write(conversationId: number, live: LiveAnswer): Promise<void> {
    // Set before the first await, so polls and stops find the answer from the moment writing
    // starts.
    this.#live.set(conversationId, live);
    // The error is caught here so that the clean-up below still runs and the answer does not stay
    // in memory for good.
    await live.write().catch((error) => platform().log.error('An answer could not be stored', error));
    dropStatusCache(this.#app);
    // A new question may have replaced this answer by then. If one ends at 0 seconds and the next
    // starts at 10, the timer at 30 finds another object and leaves it alone. With unref, the
    // timer does not keep the process running.
    setTimeout(() => {
      if (this.#live.get(conversationId) === live) this.#live.delete(conversationId);
    }, KEEP_ANSWER_MS).unref();
  }

  open(ctx: ServiceContext, conversationId: number): AiConversation {
    const { id, title, created_at, updated_at } = ownConversation(ctx, conversationId);
    // A streaming row with no running answer was cut off, so it is marked as stopped before the
    // messages are read.
    if (!this.running(id)) markCutOffAnswers(ctx, id);
    return { id, title, created_at, updated_at, messages: withProposals(ctx, id, listMessages(ctx, id)) };
  }

  poll(ctx: ServiceContext, id: number): AssistantAnswers['ai.poll'] {
    ownConversation(ctx, id);
    const live = this.#live.get(id);
    // Without a live answer, open supplies the last stored one, and done is then true. The empty
    // list of proposals comes first in the reply, so that a message's own cards replace it.
    const message = live
      ? withProposals(ctx, id, [live.message()])[0]
      : this.open(ctx, id).messages.findLast(({ role }) => role === 'assistant');
    if (!message) throw notFound(msg('errors.ai.conversation_not_found'));
    return { conversation_id: id, message: { proposals: [], ...message }, done: live?.done ?? true };
  }

  stop(ctx: ServiceContext, conversationId: number): void {
    ownConversation(ctx, conversationId);
    // Does nothing when no answer is in memory, and does not wait for a running one to end.
    this.#live.get(conversationId)?.stop();
  }

  /** When the business switches the assistant off, nothing more may leave. */
  stopAll(): void {
    for (const live of this.#live.values()) live.stop();
  }

  delete(ctx: ServiceContext, conversationId: number): ConversationRow[] {
    // Stops the answer before its row is deleted. The ownership check in stop means that a
    // stranger's request fails before it has any effect.
    this.stop(ctx, conversationId);
    deleteConversation(ctx, conversationId);
    return listConversations(ctx);
  }
}

/**
 * Reads the cards once for the whole conversation. Messages without cards are returned unchanged,
 * with no proposals field.
 */
function withProposals(ctx: ServiceContext, conversationId: number, messages: AiMessage[]): AiMessage[] {
  const cards = proposalsByMessage(ctx, conversationId);
  return messages.map((message) =>
    cards.has(message.id) ? { ...message, proposals: cards.get(message.id) } : message,
  );
}

/**
 * Weak keys let an app be released together with its engine, even though the engine refers back to
 * it.
 */
const engines = new WeakMap<AppContext, AiEngine>();

/** One engine serves this computer's windows and all its linked tills. */
export function aiEngine(app: AppContext): AiEngine {
  let engine = engines.get(app);
  // Running answers are known only to the engine that writes them, so a second one for the same
  // app would miss them when it checks for busy conversations or stops answers.
  if (!engine) {
    engine = new AiEngine(app);
    engines.set(app, engine);
  }
  return engine;
}
