/*
 * Takes the user's question and hands it to `onAsk`, by the button or by Enter. The words are kept
 * here until `onAsk` reports that they were accepted. While an answer is being written, a stop
 * button takes the place of the send button.
 */
import { ArrowUp, Square } from 'lucide-react';
import { type KeyboardEvent, type SyntheticEvent, useState } from 'react';

import { useT } from '../../core/language.ts';
import { Button, Textarea } from '../../kit/index.ts';

type Props = {
  /**
   * True while an answer is being written, which swaps Send for Stop.
   */
  writing: boolean;
  /**
   * Only puts the send button into its loading state.
   */
  sending: boolean;
  /** False leaves the question in the box. */
  onAsk: (question: string) => Promise<boolean>;
  onStop: () => void;
};

export function QuestionBox({ writing, sending, onAsk, onStop }: Props) {
  const { t } = useT();
  const [question, setQuestion] = useState('');

  // Serves both the form and the Enter key. Preventing the default stops the form from loading a
  // new page and Enter from adding a line break.
  async function submit(event: SyntheticEvent) {
    event.preventDefault();
    if (await onAsk(question)) setQuestion('');
  }

  // Shift+Enter still breaks the line. Enter does not pass through the button, so its disabled
  // state does not hold here: `onAsk` also receives blank questions and those sent during an
  // answer.
  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Enter' && !event.shiftKey) void submit(event);
  }

  // The different keys on the two buttons make React replace the element instead of turning one
  // button from `submit` into `button` under the user's pointer.
  return (
    <form className="ai-question" onSubmit={submit}>
      <Textarea
        autoFocus
        aria-label={t('ai.ask_label')}
        placeholder={t('ai.placeholder')}
        maxLength={4000}
        value={question}
        onChange={(event) => setQuestion(event.target.value)}
        onKeyDown={onKeyDown}
      />
      {writing ? (
        <Button key="stop" type="button" icon={Square} onClick={onStop}>
          {t('ai.stop')}
        </Button>
      ) : (
        <Button
          key="ask"
          type="submit"
          variant="primary"
          icon={ArrowUp}
          loading={sending}
          disabled={!question.trim()}
        >
          {t('ai.send')}
        </Button>
      )}
    </form>
  );
}
