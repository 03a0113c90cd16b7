import { type ReactNode, useCallback, useState } from 'react';
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import { date, dateTime, number } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { errorCode, type PosError, storedText } from '../../core/refusals.ts';
import { Button, Modal } from '../../kit/index.ts';

type BeforeCount = ChannelInput<'purchasing.receive'>['before_count'];
type Question = {
  /** What a count had found too much of, or missing below 0, or somebody had added or taken off by hand. */
  seen: {
    at: string;
    /** Whenever somebody has moved as many by hand. */
    times?: string[];
    found: number;
    name: string;
    document?: string;
    by_hand?: boolean;
    /** By what the answer is sent: one request may raise several questions. */
    asked: string;
  };
  answer: (before: boolean | null) => void;
};

/**
 * Sends a document whose goods may have come or gone before their shelf was counted. Where a count suggests it, the person
 * says so first. When they close the question, nothing is booked and the refusal stands.
 */
export function useBeforeCount(): {
  askingCount<Answer>(send: (before_count: BeforeCount) => Promise<Answer>): Promise<Answer>;
  /** Drawn once, anywhere on the screen that asks. */
  countQuestion: ReactNode;
} {
  const { t, list } = useT();
  const [question, setQuestion] = useState<Question | null>(null);

  const askingCount = useCallback(
    async <Answer,>(send: (before_count: BeforeCount) => Promise<Answer>): Promise<Answer> => {
      const said: Record<string, boolean> = {};
      // One is asked after the other.
      for (;;) {
        try {
          return await send(Object.keys(said).length > 0 ? { ...said } : 'ask');
        } catch (failure) {
          if (errorCode(failure) !== 'before_count') throw failure;
          const seen = (failure as PosError).details as Question['seen'];
          const before = await new Promise<boolean | null>((answer) => setQuestion({ seen, answer }));
          setQuestion(null);
          if (before === null) throw failure;
          said[seen.asked] = before;
        }
      }
    },
    [],
  );

  const { seen, answer } = question ?? {};
  const byHand = seen?.by_hand;
  const days = new Set(seen?.times?.map((at) => date(at)));
  const countQuestion = (
    <Modal
      open={question !== null}
      onClose={() => answer?.(null)}
      size="sm"
      title={t(byHand ? 'inventory.counts.before.same_title' : 'inventory.counts.before.title')}
      footer={
        <>
          <Button onClick={() => answer?.(false)}>
            {t(byHand ? 'inventory.counts.before.others' : 'inventory.counts.before.no')}
          </Button>
          <Button variant="primary" autoFocus onClick={() => answer?.(true)}>
            {t(byHand ? 'inventory.counts.before.same' : 'inventory.counts.before.yes')}
          </Button>
        </>
      }
    >
      {seen && (
        <p>
          {t(
            byHand
              ? `inventory.counts.before.${seen.found > 0 ? 'added' : 'taken_off'}_by_hand`
              : `inventory.counts.before.${seen.document ? 'entered_' : ''}${seen.found > 0 ? 'too_many' : 'missing'}`,
            {
              when: days.size > 1 ? list([...days]) : dateTime(seen.at),
              quantity: number(Math.abs(seen.found), 6),
              name: seen.name,
              document: storedText(seen.document ?? ''),
            },
          )}
        </p>
      )}
    </Modal>
  );
  return { askingCount, countQuestion };
}
