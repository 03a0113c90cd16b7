import { type ReactNode, useCallback, useState } from 'react';
import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import { today } from '../../core/dates.ts';
import { date, dateTime, number, relative, todayInZone } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { readPreference, savePreference } from '../../core/preferences.ts';
import { errorCode, type PosError, storedText } from '../../core/refusals.ts';
import { Button, Checkbox, Modal, Stack } from '../../kit/index.ts';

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
    /** Asks about the document's other goods, after some of them were there. */
    others?: boolean;
    by_hand?: boolean;
    /** What the stock is set to, where that may put right what was mistyped in the count. */
    counted?: number;
    /** By what the answer is sent: one request may raise several questions. */
    asked: string;
  };
  /** Whether nothing else from before the count may be left to enter. */
  mayBeLast: boolean;
  answer: (answer: Answered | null) => void;
};
type Answered = { before: boolean; allEntered: boolean };

/** How `asked` begins where it names a day of counting. */
const COUNT = 'count ';
const dayIn = (asked: string) => asked.slice(COUNT.length, COUNT.length + '2026-01-31'.length);
const daysOf = (said: Record<string, boolean>, before: boolean) =>
  Object.keys(said)
    .filter((asked) => said[asked] === before && asked.startsWith(COUNT))
    .map(dayIn);

/** The last day of counting of which somebody has said on this computer that all deliveries from before it are entered. */
const ENTERED_STORE = 'zvl.counts.entered';

/**
 * Sends a document whose goods may have come or gone before their shelf was counted. Where a count suggests it, the person
 * says so first. Only they know, so neither answer is preselected: Enter would leave goods out that have just arrived. When they
 * close the question, nothing is booked and the refusal stands.
 */
export function useBeforeCount(): {
  /** `isDelivery` is for goods that come today: in the weeks after a first count, all of them raise the question. */
  askingCount<Answer>(
    send: (before_count: BeforeCount) => Promise<Answer>,
    isDelivery?: boolean,
  ): Promise<Answer>;
  /** Drawn once, anywhere on the screen that asks. */
  countQuestion: ReactNode;
} {
  const { t, list } = useT();
  const [question, setQuestion] = useState<Question | null>(null);
  const [allEntered, setAllEntered] = useState(false);

  const askingCount = useCallback(
    async <Answer,>(send: (before_count: BeforeCount) => Promise<Answer>, isDelivery = false) => {
      const said: Record<string, boolean> = {};
      const entered = (isDelivery && readPreference(ENTERED_STORE)) || '';
      let nowEntered = '';
      // One is asked after the other.
      for (;;) {
        try {
          const answer = await send(Object.keys(said).length > 0 ? { ...said } : 'ask');
          if (nowEntered > entered) savePreference(ENTERED_STORE, nowEntered);
          return answer;
        } catch (failure) {
          if (errorCode(failure) !== 'before_count') throw failure;
          const seen = (failure as PosError).details as Question['seen'];
          const { asked } = seen;
          const isDay = asked.startsWith(COUNT);
          const day = dayIn(asked);
          // What came after one count came after those of earlier days, too, and what came before one also before later ones.
          const isAfter =
            isDay && (dayIn(entered) >= day || daysOf(said, false).some((counted) => counted > day));
          if (isAfter || (isDay && daysOf(said, true).some((counted) => counted < day))) {
            said[asked] = !isAfter;
            continue;
          }
          setAllEntered(false);
          // Until the day is over, more may be counted or typed that holds what comes now.
          const isOver = todayInZone(new Date(seen.at)) < today();
          const answer = await new Promise<Answered | null>((answer) =>
            setQuestion({ seen, mayBeLast: isDelivery && isDay && isOver, answer }),
          );
          setQuestion(null);
          if (!answer) throw failure;
          said[asked] = answer.before;
          if (answer.allEntered && asked > nowEntered) nowEntered = asked;
        }
      }
    },
    [],
  );

  const { seen, mayBeLast, answer } = question ?? {};
  const say = (before: boolean) => answer?.({ before, allEntered });

  function textsOf({ at, times, found, name, document, others, by_hand, counted }: Question['seen']) {
    const days = new Set(times?.map((at) => date(at)));
    const when = days.size > 1 ? list([...days]) : dateTime(at);
    if (counted !== undefined)
      return {
        title: t('inventory.counts.sheet.when_counted'),
        message: t('inventory.counts.before.mistyped', { when, name, quantity: number(counted, 6) }),
        yes: t('inventory.counts.sheet.mistyped', { when: relative(at) }),
        no: t('inventory.counts.sheet.just_now'),
      };
    const quantity = number(Math.abs(found), 6);
    if (by_hand)
      return {
        title: t('inventory.counts.before.same_title'),
        message: t(`inventory.counts.before.${found > 0 ? 'added' : 'taken_off'}_by_hand`, {
          when,
          quantity,
          name,
        }),
        yes: t('inventory.counts.before.same'),
        no: t('inventory.counts.before.others'),
      };
    return {
      title: t('inventory.counts.before.title'),
      message: t(
        others
          ? 'inventory.counts.before.other_goods'
          : found === 0
            ? 'inventory.counts.before.first'
            : `inventory.counts.before.${document ? 'entered_' : ''}${found > 0 ? 'too_many' : 'missing'}`,
        {
          when,
          quantity,
          name,
          document: storedText(document ?? ''),
        },
      ),
      yes: t('inventory.counts.before.yes'),
      no: t('inventory.counts.before.no'),
    };
  }
  const texts = seen && textsOf(seen);
  const countQuestion = (
    <Modal
      open={question !== null}
      onClose={() => answer?.(null)}
      size="sm"
      title={texts?.title ?? ''}
      footer={
        <>
          <Button onClick={() => say(false)}>{texts?.no}</Button>
          <Button onClick={() => say(true)}>{texts?.yes}</Button>
        </>
      }
    >
      <Stack>
        <p>{texts?.message}</p>
        {mayBeLast && (
          <Checkbox
            label={t('inventory.counts.before.all_entered')}
            checked={allEntered}
            onChange={setAllEntered}
          />
        )}
      </Stack>
    </Modal>
  );
  return { askingCount, countQuestion };
}
