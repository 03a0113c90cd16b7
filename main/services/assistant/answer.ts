/*
 * Writes one answer: it asks the relay step by step, runs the tools that the relay calls for,
 * hands their results back and stores the outcome. Tool results go out with aliases in place of
 * names, and the reader gets the names back through the same masker. While write() runs, message()
 * can be read at any moment, since both work on the same words, steps and charts. The turn's
 * message list grows with each round of tools, so the next step knows what was found.
 */
import { english, englishOf } from '../../../shared/i18n/english.ts';
import type { MessageKey } from '../../../shared/i18n/keys.ts';
import { isPlainObject } from '../../../shared/settings/merge.ts';
import type { ServiceContext } from '../../context.ts';
import { AppError } from '../../errors.ts';
import { platform } from '../../platform/platform.ts';
import { ApiError } from '../cloud/apiError.ts';
import { saveMaskState, storeAnswer, type Tokens } from './conversations.ts';
import { type Masker, revealInput } from './masker.ts';
import type { Person } from './personalData.ts';
import type { AiMessage, AnswerStep } from './records.ts';
import { type AiRelay, type RelayMessage, type RelayPart, relayStep, type ToolCall } from './relay.ts';
import { type OfferedTool, toolsFor } from './tools/index.ts';
import { type ToolContext, ToolRefused } from './tools/tool.ts';

const MAX_STEPS = 8;
/**
 * Counted in UTF-16 units of the JSON; the note about the cut comes on top.
 */
const MAX_TOOL_RESULT = 16_000;
const CUT_NOTE = '… [cut short: ask for a shorter period or fewer rows]';
const TOOL_FAILED = 'The figures could not be looked up just now. Say so plainly; do not guess them.';

/**
 * Codes missing here fall back to the general failure text in failureOf.
 */
const ERROR_TEXT = new Map<string, MessageKey>([
  ['ai_allowance_used', 'errors.ai.allowance_used'],
  ['ai_disabled', 'errors.ai.service_off'],
  ['ai_not_configured', 'errors.ai.service_off'],
  ['offline', 'errors.ai.offline'],
  ['timeout', 'errors.ai.offline'],
  ['provider_busy', 'errors.ai.busy'],
  ['provider_unreachable', 'errors.ai.busy'],
  ['ai_too_many_steps', 'errors.ai.too_long'],
  ['ai_request_too_large', 'errors.ai.too_long'],
]);

type Turn = {
  ctx: ServiceContext;
  conversationId: number;
  turnId: string;
  relay: AiRelay;
  masker: Masker;
  tools: ToolContext;
  /** The lines about the business, the asker and their screen. */
  context: string;
  /** The history, ending with the question. */
  messages: RelayMessage[];
};

/** One answer while it is being written. It lives in memory and is stored once, when it ends. */
export class LiveAnswer {
  #turn: Turn;
  #message: AiMessage;
  /** With aliases, as the relay wrote them. */
  #words = '';
  #tokens: Tokens = { input: 0, output: 0 };
  /**
   * Lets an answer that only made a draft, without words or charts, count as an answer.
   */
  #madeDraft = false;
  #stopping = new AbortController();

  constructor(emptyAnswer: AiMessage, turn: Turn) {
    // New arrays, because the tools push into them and the caller's empty answer must not change
    // with them.
    this.#message = { ...emptyAnswer, steps: [], charts: [] };
    this.#turn = turn;
  }

  get done(): boolean {
    return this.#message.status !== 'streaming';
  }

  /** A copy of the answer as it stands, with the actual names. */
  message(): AiMessage {
    const { masker } = this.#turn;
    const { steps, charts } = this.#message;
    // While text still streams in, it may end halfway through an alias, so the unfinished text is
    // revealed by a method of its own.
    const content = this.done ? masker.reveal(this.#words) : masker.revealSoFar(this.#words);
    return { ...this.#message, content, steps: [...steps], charts: [...charts] };
  }

  /** A stream ends at once; a tool that is running finishes first. */
  stop(): void {
    this.#stopping.abort();
  }

  async write(): Promise<void> {
    try {
      await this.#converse();
      if (!this.#words.trim() && this.#message.charts.length === 0 && !this.#madeDraft) {
        throw new ApiError(502, english('errors.ai.failed'), 'empty_answer');
      }
      this.#message.status = 'done';
    } catch (error) {
      // Stopping surfaces as an error too, so the signal is checked first; otherwise a stopped
      // answer would be shown as failed.
      Object.assign(this.#message, this.#stopping.signal.aborted ? { status: 'stopped' } : failureOf(error));
    }
    const { ctx, conversationId, masker } = this.#turn;
    // A finished answer may hold only charts or a draft, and then gets a placeholder in the stored
    // history. One that stopped or failed before its first word is stored without any text part.
    const text = this.#words || (this.#message.status === 'done' ? '(no answer)' : '');
    // The stored text keeps its aliases, so the masker's state has to be saved in the same
    // transaction, or the names could not be put back later.
    ctx.db.transaction(() => {
      storeAnswer(ctx, this.message(), text ? [{ type: 'text', text }] : [], this.#tokens);
      saveMaskState(ctx, conversationId, masker.snapshot());
    });
  }

  async #converse(): Promise<void> {
    const { relay, turnId, context, messages } = this.#turn;
    const { signal } = this.#stopping;
    const offered = toolsFor(this.#turn.tools);
    const tools = offered.map(({ spec }) => spec);

    for (let step = 1; step <= MAX_STEPS; step++) {
      signal.throwIfAborted();
      const { text, calls, stop } = await relayStep(
        relay,
        { turn_id: turnId, step, context, messages, tools },
        {
          signal,
          onText: (delta) => {
            this.#words += delta;
          },
          onUsage: (input, output) => {
            this.#tokens = { input: this.#tokens.input + input, output: this.#tokens.output + output };
          },
        },
      );
      // Calls that arrive with another stop reason are not run.
      if (calls.length === 0 || stop !== 'tool_use') return;

      // Keeps this step's words apart from the next step's, unless they already end in white
      // space.
      if (text && /\S$/.test(text)) this.#words += '\n\n';
      const results: RelayPart[] = [];
      for (const call of calls) {
        // A tool is not given the signal, so a stop takes effect between two tools.
        signal.throwIfAborted();
        results.push(await this.#runTool(call, offered));
      }
      const said: RelayPart[] = text ? [{ type: 'text', text }] : [];
      // Calls and results are added together once all tools have run, so the history never holds a
      // call without its result.
      messages.push({ role: 'assistant', content: [...said, ...calls] }, { role: 'user', content: results });
    }
    // Reached when the eighth step still asked for tools: they have run, but no further step reads
    // their results.
    this.#words += `\n\n${english('errors.ai.too_long')}`;
  }

  /** A tool that refuses or fails never ends the answer: the relay is told, and goes on. */
  async #runTool({ id, name, input }: ToolCall, offered: OfferedTool[]): Promise<RelayPart> {
    const { masker, tools } = this.#turn;
    const { steps, charts } = this.#message;
    // The step keeps this place, so each later mark replaces "running" instead of adding a line.
    const place = steps.length;
    const mark = (status: AnswerStep['status'], label: string) => {
      steps[place] = { tool: name, label, status };
    };
    const meet = (people: readonly Person[] = []) => {
      for (const person of people) masker.alias(person.name, person.kind);
    };
    const reply = { type: 'tool_result', tool_call_id: id } as const;

    mark('running', english('errors.ai.step_looking'));
    try {
      const tool = offered.find(({ spec }) => spec.name === name)?.tool;
      if (!tool) throw new ToolRefused('unknown_tool', `There is no tool called ${name}.`);
      // The relay knows only aliases, so the names are put back before the tool looks anything up.
      // Input that is not an object becomes an empty one.
      const given = revealInput(input, masker);
      const result = await tool.run(tools, isPlainObject(given) ? given : {});
      // People must be registered before the data is masked in the next step, or a name met for
      // the first time would have no alias yet.
      meet(result.people);
      const json = JSON.stringify(masker.value(result.data, result.peopleKeys));
      mark('done', result.label);
      charts.push(...(result.charts ?? []));
      this.#madeDraft ||= result.proposal !== undefined;
      const tooLong = json.length > MAX_TOOL_RESULT;
      // The cut may split a surrogate pair; toWellFormed replaces the half that is left.
      return { ...reply, content: tooLong ? json.slice(0, MAX_TOOL_RESULT).toWellFormed() + CUT_NOTE : json };
    } catch (error) {
      if (error instanceof ToolRefused) {
        mark('refused', english('errors.ai.step_refused'));
        meet(error.people);
        return { ...reply, is_error: true, content: `Not allowed: ${masker.text(error.message)}` };
      }
      // The actual error goes to the log only; the relay gets a fixed sentence.
      platform().log.warn(`The assistant's tool ${name} failed`, error);
      mark('error', english('errors.ai.step_failed'));
      return { ...reply, is_error: true, content: TOOL_FAILED };
    }
  }
}

function failureOf(error: unknown): Partial<AiMessage> {
  const known = error instanceof ApiError || error instanceof AppError;
  if (!known) platform().log.error('The assistant could not answer', error);
  const code = known ? error.code : 'unexpected';
  // The relay's own message wins for an ApiError with a status of 400 or more, unless the code is
  // `provider_error` or the message is empty. Other errors, AppError included, take their text
  // from ERROR_TEXT.
  const relaysWords =
    error instanceof ApiError && error.status >= 400 && code !== 'provider_error' && error.message;
  return {
    status: 'error',
    error_code: code,
    error_message: relaysWords || englishOf({ key: ERROR_TEXT.get(code) ?? 'errors.ai.failed' }),
  };
}
