import { dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Modal } from '../../kit/index.ts';
import { useQuestion } from './useQuestion.ts';

type Seen = { at: string; amount: number; missing: number };

/**
 * Sends a void whose cash may never have been paid, such as where a card was charged: the drawer that should have it was counted
 * short. Draw `cashQuestion` once, anywhere in the dialog that asks.
 */
export function useNeverPaid() {
  const { t } = useT();
  const { question, asking } = useQuestion<Seen, boolean>('cash_missing');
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
  return { askingCash: asking, cashQuestion };
}
