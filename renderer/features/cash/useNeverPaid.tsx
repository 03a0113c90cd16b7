import { dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Modal } from '../../kit/index.ts';
import { useQuestion } from './useQuestion.ts';

type Seen = { amount: number; at: string; missing: number };

/**
 * Sends a void of what may never have been paid in cash, such as where a card was charged: its drawer was counted short by it. Draw
 * `cashQuestion` once, anywhere in the dialog that asks.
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
          <Button onClick={() => answer?.(false)}>{t('sales.list.void.cash.held')}</Button>
          <Button onClick={() => answer?.(true)}>{t('sales.list.void.cash.lacked')}</Button>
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
