import { dateTime, money } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Button, Modal } from '../../kit/index.ts';
import { useQuestion } from './useQuestion.ts';

type Seen = { at: string; amount: number; missing: number };

/**
 * Sends what may be why a drawer was counted short: a void whose cash was never paid, such as where a card was charged, or an expense
 * that nobody had entered. A payment that nobody had entered left it over. Draw `cashQuestion` once, anywhere in the dialog that asks.
 */
export function useShortDrawer(
  about: 'sales.list.void.cash' | 'sales.payments.cash' | 'finance.expenses.cash',
) {
  const { t } = useT();
  const { question, asking } = useQuestion<Seen, boolean>('cash_missing');
  const { seen, answer } = question ?? {};
  const cashQuestion = (
    <Modal
      open={question !== null}
      onClose={() => answer?.(null)}
      size="sm"
      title={t(`${about}.title`)}
      footer={
        <>
          <Button onClick={() => answer?.(false)}>{t(`${about}.held`)}</Button>
          <Button onClick={() => answer?.(true)}>{t(`${about}.lacked`)}</Button>
        </>
      }
    >
      {seen && (
        <p>
          {t(`${about}.body`, {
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
