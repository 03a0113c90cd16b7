/*
 * Shows the waiters as a grid of cards and opens the waiter form over it, either empty or for the
 * card that was pressed. One piece of state decides this: null keeps the form closed, 'new' opens
 * it for adding, and a waiter opens it for editing. Each card sums up the person's employment,
 * presence, tables and shifts from the record it is given, without asking the service for more.
 */
import { HandPlatter, Plus } from 'lucide-react';
import type { WaiterDetail } from '../../../../main/services/waiters/records.ts';
import { dateTime, relative, time } from '../../../core/formatting.ts';
import { useT } from '../../../core/language.ts';
import { PageActions } from '../../../features/page/index.ts';
import { Badge, Button, classes, EmptyState, useEditedRow } from '../../../kit/index.ts';
import { WaiterForm } from './WaiterForm.tsx';

export function Team({ waiters }: { waiters: readonly WaiterDetail[] }) {
  const { t } = useT();
  // Rows are identified by user_id, the same value that keys the cards.
  const [edited, setEdited] = useEditedRow<WaiterDetail, 'new'>(waiters, ({ user_id }) => user_id);
  return (
    <>
      <PageActions>
        <Button type="button" variant="primary" icon={Plus} onClick={() => setEdited('new')}>
          {t('restaurant.waiters.add')}
        </Button>
      </PageActions>
      {waiters.length === 0 ? (
        <NoWaiters />
      ) : (
        <div className="waiters-team">
          {waiters.map((waiter) => (
            <WaiterCard key={waiter.user_id} waiter={waiter} onOpen={() => setEdited(waiter)} />
          ))}
        </div>
      )}
      {edited && <WaiterForm waiter={edited === 'new' ? null : edited} onClose={() => setEdited(null)} />}
    </>
  );
}

export function NoWaiters() {
  const { t } = useT();
  return (
    <EmptyState
      icon={HandPlatter}
      title={t('restaurant.waiters.empty_title')}
      message={t('restaurant.waiters.empty_body')}
    />
  );
}

/**
 * The whole card is one button, so nothing inside it should be clickable by itself.
 */
function WaiterCard({ waiter, onOpen }: { waiter: WaiterDetail; onOpen: () => void }) {
  const { t } = useT();
  const { employment_status: status, shift_now, shift_next } = waiter;
  // The dot differs only in its look, so this text serves as both its tooltip and its accessible
  // name.
  const presence = t(waiter.on_floor ? 'restaurant.waiters.on_floor' : 'restaurant.waiters.off_floor');

  // The first fact that applies wins: being on the floor, then a shift running now, then the next
  // shift. Someone on the floor during a shift therefore gets the last-seen text, and someone with
  // none of the three gets an empty line.
  function whereabouts(): string {
    if (waiter.on_floor) return t('restaurant.waiters.seen', { when: relative(waiter.last_seen_at) });
    if (shift_now) return t('restaurant.waiters.on_shift_not_signed_in', { time: time(shift_now.ends_at) });
    return shift_next ? t('restaurant.waiter.next_shift', { when: dateTime(shift_next.starts_at) }) : '';
  }

  // Every status but active gets a badge; terminated also fades the card, which can still be
  // opened.
  return (
    <button
      type="button"
      className={classes('card padded waiters-card', status === 'terminated' && 'faded')}
      onClick={onOpen}
    >
      <span className="waiters-card-name">
        <strong>{waiter.full_name}</strong>
        <small className="num">{waiter.code}</small>
        {status !== 'active' && <Badge tone="warn">{t(`restaurant.waiter.employment.${status}`)}</Badge>}
        <span
          className={classes('waiters-dot', waiter.on_floor && 'lit')}
          role="img"
          title={presence}
          aria-label={presence}
        />
      </span>
      <span>{waiter.table_names.join(', ') || t('restaurant.waiters.no_tables')}</span>
      <small>{whereabouts()}</small>
    </button>
  );
}
