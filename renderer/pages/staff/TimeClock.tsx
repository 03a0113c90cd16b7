/*
 * Takes a PIN from the number pad, sends it as a punch and says whether that person came or went.
 * The person never chooses between in and out; the answer to the call decides, and the screen
 * turns it into text. One message slot serves greetings, warnings and errors. A successful punch
 * also refreshes the list of people on the clock.
 */
import { ArrowLeft, Clock } from 'lucide-react';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { LONGEST_NIGHT_SHIFT, SHORTEST_LIKELY_HOURS } from '../../../shared/hr/timeClock.ts';
import { call } from '../../core/calls.ts';
import { time } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { errorMessage } from '../../core/refusals.ts';
import { trySecret } from '../../core/trySecret.ts';
import {
  Button,
  Card,
  Icon,
  Notice,
  NumberPad,
  PoweredBy,
  RecordLines,
  useShortScreen,
} from '../../kit/index.ts';
import './staff.css';

/**
 * With fewer digits the button stays disabled and punch returns at once.
 */
const SHORTEST_PIN = 4;

/** Where anybody clocks in or out with their PIN. It signs nobody in or out. */
export default function TimeClock() {
  const { t } = useT();
  const navigate = useNavigate();
  const short = useShortScreen();
  const onClock = useQuery('staff.onClock');
  const [pin, setPin] = useState('');
  const [busy, setBusy] = useState(false);
  const [message, setMessage] = useState<{ tone: 'ok' | 'warn' | 'bad'; text: string } | null>(null);
  const ready = pin.length >= SHORTEST_PIN && !busy;

  async function punch() {
    // The pad's Enter also calls punch, and a disabled button does not stop that, so the test is
    // needed here too.
    if (!ready) return;
    setBusy(true);
    setMessage(null);
    // Cleared at once, so that the next in the queue can start typing.
    setPin('');
    // The call still sends the typed PIN, since pin keeps this render's value and setPin('')
    // changes only the next one. Text handed to the second function shows as bad, in the same slot
    // as an error caught below.
    try {
      const answer = await trySecret(
        () => call('staff.punch', { pin }),
        (text) => setMessage({ tone: 'bad', text }),
      );
      const name = answer.user;
      // An answer of 125 minutes reads as 2 hours and 5 minutes.
      const text =
        answer.action === 'in'
          ? t('staff.time_clock.clocked_in', { name, time: time(Date.now()) })
          : t('staff.time_clock.clocked_out', {
              name,
              hours: Math.floor(answer.minutes / 60),
              minutes: answer.minutes % 60,
            });
      // Otherwise today's last press would count as coming, and each day after it the other way round.
      const meantToCome =
        answer.action === 'out' &&
        (answer.minutes > LONGEST_NIGHT_SHIFT * 60 || answer.minutes < SHORTEST_LIKELY_HOURS * 60);
      // The answer already says out at this point, so an unlikely length only adds the advice to
      // clock in again. Both limits are in hours and are multiplied into minutes; a length exactly
      // at a limit gets no warning.
      setMessage(
        meantToCome
          ? { tone: 'warn', text: `${text} ${t('staff.time_clock.clock_in_again')}` }
          : { tone: 'ok', text },
      );
      onClock.revalidate();
    } catch (failure) {
      setMessage({ tone: 'bad', text: errorMessage(failure) });
    } finally {
      // Runs after a failure too. Otherwise busy would stay true and no further punch could be
      // made on this screen.
      setBusy(false);
    }
  }

  return (
    <main className="time-clock">
      <Card>
        <header>
          <Icon icon={Clock} size={22} />
          <h1>{t('staff.time_clock.title')}</h1>
          <Button type="button" variant="subtle" icon={ArrowLeft} onClick={() => navigate('/')}>
            {t('common.actions.back')}
          </Button>
        </header>
        <div className="time-clock-pin">
          <span>{t('staff.time_clock.your_pin')}</span>
          <output aria-label={t('staff.time_clock.pin_entered')}>{'•'.repeat(pin.length) || '—'}</output>
        </div>
        <NumberPad
          value={pin}
          onChange={setPin}
          onEnter={punch}
          allowDecimal={false}
          size={short ? 52 : 60}
          secret
        />
        <Button
          type="button"
          variant="primary"
          size="lg"
          block
          loading={busy}
          disabled={!ready}
          onClick={punch}
        >
          {t('staff.time_clock.title')}
        </Button>
        <div className="time-clock-message" aria-live="polite">
          {message && <Notice tone={message.tone}>{message.text}</Notice>}
        </div>
        <section>
          <h2>{t('staff.time_clock.on_clock')}</h2>
          <RecordLines items={onClock.data ?? []} empty={t('staff.time_clock.nobody')}>
            {(entry) => (
              <>
                <div>{entry.full_name}</div>
                <span className="muted">{t('staff.time_clock.since', { time: time(entry.clock_in) })}</span>
              </>
            )}
          </RecordLines>
        </section>
      </Card>
      <PoweredBy />
    </main>
  );
}
