/*
 * Lists the stored conversations under a button that starts a new one. It keeps no state: choosing
 * and deleting are both reported to the parent, which passes down the new list and the new current
 * id.
 */
import { Plus, Trash2 } from 'lucide-react';

import type { ConversationRow } from '../../../main/services/assistant/records.ts';
import { useT } from '../../core/language.ts';
import { Button, IconButton } from '../../kit/index.ts';

type Props = {
  conversations: readonly ConversationRow[];
  /**
   * Undefined when no stored conversation is open, and then no row is marked as current.
   */
  currentId?: number;
  /** Null for a new conversation. */
  onChoose: (id: number | null) => void;
  /**
   * Called at the first press, with no question asked here, so any confirmation is up to the
   * parent.
   */
  onDelete: (id: number) => void;
};

export function ConversationList({ conversations, currentId, onChoose, onDelete }: Props) {
  const { t } = useT();
  return (
    <nav className="ai-history" aria-label={t('ai.history')}>
      <Button block icon={Plus} onClick={() => onChoose(null)}>
        {t('ai.new')}
      </Button>
      {conversations.length === 0 && <p className="ai-note">{t('ai.no_history')}</p>}
      <ul>
        {conversations.map(({ id, title: stored }) => {
          // `||` rather than `??`, so an empty title is replaced too. The result names the row,
          // its tooltip and the label of its delete button.
          const title = stored || t('ai.untitled');
          return (
            <li key={id}>
              <button
                type="button"
                dir="auto"
                title={title}
                aria-current={id === currentId}
                onClick={() => onChoose(id)}
              >
                {title}
              </button>
              <IconButton
                icon={Trash2}
                label={t('ai.delete.label', { title })}
                onClick={() => onDelete(id)}
              />
            </li>
          );
        })}
      </ul>
    </nav>
  );
}
