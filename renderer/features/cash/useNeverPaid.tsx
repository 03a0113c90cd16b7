import { type ReactNode, useCallback, useState } from 'react';
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import { dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { errorCode, type PosError } from '../../core/refusals.ts';
import { Button, Modal } from '../../kit/index.ts';

type NeverPaid = ChannelInput<'sales.void'>['never_paid'];
type Question = {
  seen: { at: string; amount: number; missing: number };
  answer: (never: boolean | null) => void;
};

/**
 * Sends a void whose cash may never have been paid, such as where a card was charged: the drawer that should have it was counted
 * short. When they close the question, nothing is voided and the refusal stands.
 */
export function useNeverPaid(): {
  askingCash<Answer>(send: (never_paid: NeverPaid) => Promise<Answer>): Promise<Answer>;
  /** Drawn once, anywhere in the dialog that asks. */
  cashQuestion: ReactNode;
} {
  const { t } = useT();
  const [question, setQuestion] = useState<Question | null>(null);

  const askingCash = useCallback(
    async <Answer,>(send: (never_paid: NeverPaid) => Promise<Answer>): Promise<Answer> => {
      try {
        return await send('ask');
      } catch (failure) {
        if (errorCode(failure) !== 'cash_missing') throw failure;
        const seen = (failure as PosError).details as Question['seen'];
        const never = await new Promise<boolean | null>((answer) => setQuestion({ seen, answer }));
        setQuestion(null);
        if (never === null) throw failure;
        return send(never);
      }
    },
    [],
  );

  const { seen, answer } = question ?? {};
  const cashQuestion = (
    <Modal
      open={question !== null}
      onClose={() => answer?.(null)}
      size="sm"
      title={t('sales.list.void.cash.title')}
      footer={
        <>
          <Button onClick={() => answer?.(false)}>{t('sales.list.void.cash.given_back')}</Button>
          <Button onClick={() => answer?.(true)}>{t('sales.list.void.cash.never')}</Button>
        </>
      }
    >
      {seen && (
        <p>
          {t('sales.list.void.cash.body', {
            when: dateTime(seen.at),
            missing: money(seen.missing),
            amount: money(seen.amount),
          })}
        </p>
      )}
    </Modal>
  );
  return { askingCash, cashQuestion };
}
