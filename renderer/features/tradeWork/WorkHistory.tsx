/*
 * Shows the status changes of one work as an event list, turning stored notes into the reader's
 * language. The caller supplies `stageName`, because each kind of work has its own statuses.
 */
import type { StatusChange } from '../../../main/services/tradeWork/records.ts';
import { useT } from '../../core/language.ts';
import { EventHistory, Section } from '../../kit/index.ts';

type Props<Status extends string> = {
  history: readonly StatusChange<Status>[];
  stageName: (status: Status) => string;
};

/** What the program notes by itself is stored in these words. */
const TEXTS = [
  ['edited', 'trades.laundry.edited'],
  ['sale voided', 'finance.memo.sale_voided'],
  ['sale refunded', 'finance.memo.sale_refunded'],
  ['deposit voided', 'trades.deposit_void.done'],
] as const;

export function WorkHistory<Status extends string>({ history, stageName }: Props<Status>) {
  const { t } = useT();
  // The history stays on the computer that wrote it.
  if (history.length === 0) return null;

  // Fixed notes are looked up in `TEXTS` first. Then `deposit:R-12` becomes the deposit text with
  // the number `R-12`. Anything else is shown as stored, inside `bdi` so that its writing
  // direction cannot disturb the text around it; null stays null.
  function noteText(note: string | null) {
    const text = TEXTS.find(([stored]) => stored === note)?.[1];
    if (text) return t(text);
    const [, number] = note?.match(/^deposit:(.*)/) ?? [];
    return number ? t('finance.memo.deposit', { number }) : note && <bdi>{note}</bdi>;
  }

  return (
    <Section title={t('trades.history')}>
      <EventHistory
        label={t('trades.history')}
        events={history.map(({ id, to_status, note, created_at, user_name }) => ({
          key: id,
          title: stageName(to_status),
          note: noteText(note),
          at: created_at,
          by: user_name,
        }))}
      />
    </Section>
  );
}
