/*
 * Runs the assistant's chat: it sends questions, opens and deletes conversations, and polls for
 * answers while they are written. Sending puts the question and the unfinished answer on screen
 * and starts a follow, which replaces that answer with each newer state until the server says it
 * is done. Then the conversation list is fetched again and onAnswered is called.
 */
import { useEffect, useRef, useState } from 'react';

import type { AiConversation, AiMessage } from '../../../main/services/assistant/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import type { AiScreenContext } from '../../features/page/index.ts';
import { useAttempt } from '../../kit/index.ts';

const POLL_MS = 250;
const RETRY_MS = 1000;

type Thread = Pick<AiConversation, 'id' | 'messages'>;

/** The conversation on screen, the list of the others, and the polling of answers that are being written. */
export function useChat(onAnswered: () => void) {
  const { t, locale } = useT();
  const list = useQuery('ai.conversations', undefined, { live: false });
  // Null is a new conversation: the first question goes out with a null id, and the reply brings
  // the real one.
  const [current, setCurrent] = useState<Thread | null>(null);
  const sending = useAttempt();
  const { attempt } = useAttempt();
  /** By conversation id. A follow goes on for as long as it finds its own token here. */
  const follows = useRef(new Map<number, object>());
  // On unmount every token is dropped, which ends each loop at its next check.
  useEffect(() => () => follows.current.clear(), []);
  const writing = current?.messages.some(({ status }) => status === 'streaming') ?? false;

  // A second follow of the same conversation replaces the token, so the earlier loop stops and two
  // never run on.
  function follow(conversation_id: number) {
    const token = {};
    follows.current.set(conversation_id, token);
    const wanted = () => follows.current.get(conversation_id) === token;
    async function poll() {
      if (!wanted()) return;
      const answer = await call('ai.poll', { conversation_id }).catch(() => null);
      // Asked again because the token may have gone while the call was under way.
      if (!wanted()) return;
      if (answer) setCurrent((thread) => thread && withMessage(thread, answer.message));
      // The next poll is set after the reply, so polls of one follow never overlap. A failed call
      // counts as not done and waits 1000 ms instead of 250.
      if (!answer?.done) return void setTimeout(poll, answer ? POLL_MS : RETRY_MS);
      follows.current.delete(conversation_id);
      void list.revalidate();
      onAnswered();
    }
    void poll();
  }

  /** True when the question was taken. */
  async function send(typed: string, context: AiScreenContext | null): Promise<boolean> {
    const text = typed.trim();
    if (!text || sending.busy || writing) return false;
    return sending.attempt(
      async () => {
        const asked = await call('ai.send', {
          conversation_id: current?.id ?? null,
          text,
          language: locale,
          context,
        });
        const { conversation_id: id, question, answer } = asked;
        setCurrent({ id, messages: [...(current?.messages ?? []), question, answer] });
        follow(id);
      },
      { failed: t('ai.send_failed') },
    );
  }

  function open(id: number) {
    void attempt(
      async () => {
        const conversation = await call('ai.conversation', { id });
        // Done after loading, so a failed open leaves the present conversation and its polling as
        // they were.
        follows.current.clear();
        setCurrent(conversation);
        if (conversation.messages.some(({ status }) => status === 'streaming')) follow(id);
      },
      { failed: t('ai.open_failed') },
    );
  }

  function remove(id: number) {
    void attempt(
      async () => {
        list.setData(await call('ai.delete', { id }));
        follows.current.delete(id);
        setCurrent((thread) => (thread?.id === id ? null : thread));
      },
      {
        ask: {
          title: t('ai.delete.title'),
          message: t('ai.delete.body'),
          confirmLabel: t('ai.delete.confirm'),
        },
        failed: t('ai.delete.failed'),
      },
    );
  }

  return {
    conversations: list.data ?? [],
    current,
    writing,
    sending: sending.busy,
    send,
    open,
    remove,
    // The follow keeps running, so an answer left behind still renews the list when it is done.
    startNew: () => setCurrent(null),
    // Merely asks the server to stop; polling goes on until it reports the answer as done.
    stop: () => void (current && call('ai.stop', { conversation_id: current.id }).catch(() => {})),
  };
}

/** A poll that brings nothing new renders nothing, and charts that are drawn already keep their objects. */
function withMessage(thread: Thread, polled: AiMessage): Thread {
  // Not found when another conversation is on screen by now; the thread is then left alone.
  const shown = thread.messages.find(({ id }) => id === polled.id);
  if (!shown || JSON.stringify(shown) === JSON.stringify(polled)) return thread;
  // Charts are matched by position: with one shown and two polled, the first keeps its object and
  // the second is new.
  const message = { ...polled, charts: polled.charts.map((chart, place) => shown.charts[place] ?? chart) };
  return { ...thread, messages: thread.messages.map((other) => (other === shown ? message : other)) };
}
