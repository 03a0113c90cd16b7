/*
 * Lays out the conversation: the history beside it or in a drawer, the thread of messages, and the
 * box for the next question. `useChat` holds the conversations and does the sending, while this
 * component keeps only the screen context and whether the drawer is open. Questions from the box,
 * the suggestions and the retry button all pass through `ask`, so each takes the current context
 * along. The thread scrolls to its end whenever the messages change.
 */
import { Bot, History, Lock } from 'lucide-react';
import { useLayoutEffect, useRef, useState } from 'react';
import { useLocation } from 'react-router';

import type { AiStatus } from '../../../main/services/assistant/records.ts';
import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';
import { contextFromSearch, Page } from '../../features/page/index.ts';
import { Button, Drawer, Icon, useDerivedState, useSurface } from '../../kit/index.ts';
import { Message } from './answer/Message.tsx';
import { ConversationList } from './ConversationList.tsx';
import { DraftsButton } from './DraftsButton.tsx';
import { QuestionBox } from './QuestionBox.tsx';
import { useChat } from './useChat.ts';

/**
 * Each name is the last part of an `ai.suggest` key, so a new one needs its translation as well.
 */
const SUGGESTIONS = ['week', 'month_ahead', 'best_sellers', 'restock', 'improve', 'quiet_days'] as const;

export function Chat({ status, onAnswered }: { status: AiStatus; onAnswered: () => void }) {
  const { t } = useT();
  const { isPhone } = useSurface();
  const { search } = useLocation();
  const chat = useChat(onAnswered);
  // Tied to the query string, from which the context is read. Clearing sets it to null, and later
  // questions then go out without a screen.
  const [context, setContext] = useDerivedState(search, () => contextFromSearch(search));
  const [showsList, setShowsList] = useState(false);
  const thread = useRef<HTMLDivElement>(null);
  // Undefined while no conversation is open. That and an empty conversation both lead to the
  // greeting.
  const messages = chat.current?.messages;
  // A layout effect runs before the browser paints, so the thread is not first seen at its old
  // position. It depends on the array's identity: messages changed in place would not scroll.
  useLayoutEffect(() => {
    if (messages) thread.current?.scrollTo({ top: thread.current.scrollHeight });
  }, [messages]);

  // Hands on the promise from `send`, whose result tells `QuestionBox` whether to empty itself.
  const ask = (question: string) => chat.send(question, context);
  // Sends the latest question of the user again, whichever answer's button was pressed, and with
  // the context of now rather than the one it was first asked with.
  const askAgain = () => ask(messages?.findLast(({ role }) => role === 'user')?.content ?? '');
  // Built once and placed either in the drawer or directly in the page, so both layouts act alike.
  const list = (
    <ConversationList
      conversations={chat.conversations}
      currentId={chat.current?.id}
      onChoose={(id) => {
        // Closes the drawer on a phone so that the chosen conversation can be seen. In the wide
        // layout the flag has no effect.
        setShowsList(false);
        if (id) chat.open(id);
        else chat.startNew();
      }}
      onDelete={chat.remove}
    />
  );
  const { allowance } = status.relay;
  // Needs both the right to approve and the intelligence module; either one alone shows no drafts
  // button.
  const approves = useApp((app) => app.can('ai.proposals.approve')) && status.modules.intelligence;
  // The allowance appears only with a limit above 0, so a limit of 0 shows no count at all.
  const actions = (
    <>
      {allowance && allowance.limit > 0 && (
        <span className="ai-note" title={t('ai.allowance_hint')}>
          {t('ai.allowance', { used: allowance.used, limit: allowance.limit })}
        </span>
      )}
      {approves && <DraftsButton />}
      {isPhone && (
        <Button icon={History} onClick={() => setShowsList(true)}>
          {t('ai.history')}
        </Button>
      )}
    </>
  );

  return (
    <Page title={t('ai.title')} actions={actions} noPadding>
      <div className="ai-chat">
        {isPhone ? (
          <Drawer open={showsList} title={t('ai.history')} onClose={() => setShowsList(false)}>
            {list}
          </Drawer>
        ) : (
          list
        )}
        <section className="ai-conversation" aria-label={t('ai.conversation')}>
          <div ref={thread} className="ai-thread" aria-live="polite">
            {messages?.length ? (
              messages.map((message) => <Message key={message.id} message={message} onRetry={askAgain} />)
            ) : (
              <Greeting onAsk={ask} />
            )}
          </div>
          {context && (
            <p className="ai-about">
              <span>{t('ai.about_screen', { screen: context.report?.key ?? context.screen })}</span>
              <Button size="sm" variant="subtle" onClick={() => setContext(null)}>
                {t('ai.about_screen_clear')}
              </Button>
            </p>
          )}
          <QuestionBox writing={chat.writing} sending={chat.sending} onAsk={ask} onStop={chat.stop} />
        </section>
      </div>
    </Page>
  );
}

/**
 * A suggestion is sent as soon as it is pressed, in the very words on its button and in the user's
 * language. It does not pass through the question box.
 */
function Greeting({ onAsk }: { onAsk: (question: string) => void }) {
  const { t } = useT();
  // Takes what stands before the first space, so "Ana Maria Silva" is greeted as "Ana". Without a
  // session the name is empty.
  const name = useApp((app) => app.session?.full_name.split(' ')[0] ?? '');
  return (
    <div className="ai-greeting">
      <span className="ai-badge">
        <Icon icon={Bot} size={24} />
      </span>
      <h2>{t('ai.hello', { name })}</h2>
      <p>{t('ai.hello_lead')}</p>
      <div className="ai-suggestions">
        {SUGGESTIONS.map((key) => (
          <Button key={key} onClick={() => onAsk(t(`ai.suggest.${key}`))}>
            {t(`ai.suggest.${key}`)}
          </Button>
        ))}
      </div>
      <p className="ai-note">
        <Icon icon={Lock} size={14} />
        {t('ai.privacy_line')}
      </p>
    </div>
  );
}
