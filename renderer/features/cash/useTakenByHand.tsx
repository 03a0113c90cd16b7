import { dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { storedText } from '../../core/refusals.ts';
import { Button, Modal } from '../../kit/index.ts';
import { useQuestion } from './useQuestion.ts';

type Seen = { at: string; name: string; reason: string; amount: number };

/**
 * Sends what is paid from a drawer. Somebody may have recorded that cash when they took it out, and a drawer would pay it twice. Draw
 * `takenQuestion` once, anywhere in the dialog that asks.
 */
export function useTakenByHand() {
  const { t } = useT();
  const { question, asking } = useQuestion<Seen, boolean>('taken_by_hand');
  const { seen, answer } = question ?? {};
  const takenQuestion = (
    <Modal
      open={question !== null}
      onClose={() => answer?.(null)}
      size="sm"
      title={t('sales.cash.taken_by_hand.title')}
      footer={
        <>
          <Button onClick={() => answer?.(false)}>{t('sales.cash.taken_by_hand.other')}</Button>
          <Button onClick={() => answer?.(true)}>{t('sales.cash.taken_by_hand.same')}</Button>
        </>
      }
    >
      {seen && (
        <p>
          {t('sales.cash.taken_by_hand.body', {
            name: seen.name,
            when: dateTime(seen.at),
            amount: money(seen.amount),
            reason: storedText(seen.reason),
          })}
        </p>
      )}
    </Modal>
  );
  return { askingTaken: asking, takenQuestion };
}
