/*
 * Shows one gym class in a drawer, with its bookings and the actions the user may take on it.
 * Cancelling the class, booking a member and marking a booking go through `send`, which reports a
 * failure under one shared message. The drawer keeps no copy of the class: what it draws comes
 * from the `gymClass` prop, and its only state is whether the editor is open.
 */
import { Check, UserX, X } from 'lucide-react';
import { useState } from 'react';
import type { GymClass } from '../../../main/services/gym/records.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { dateTime } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Badge, Button, Drawer, Field, IconButton, Row, Stack, useAttempt } from '../../kit/index.ts';
import { ClassEditor } from './ClassEditor.tsx';
import { Dotted } from './labels.tsx';
import { MemberPicker } from './MemberPicker.tsx';

/**
 * Booked and cancelled share the neutral tone, so the badge's text is what tells them apart.
 */
const BOOKING_TONE = { booked: 'neutral', attended: 'ok', no_show: 'bad', cancelled: 'neutral' } as const;
/**
 * The statuses a booking can be set to, in the order of their buttons. A booking that isn't
 * cancelled gets all three, the one it already has included; a cancelled booking gets none, so it
 * can't be revived from here. `as const` keeps the statuses as literals, which the translation
 * keys and `gym.setBooking` rely on for their types.
 */
const MARKS = [
  ['attended', Check],
  ['no_show', UserX],
  ['cancelled', X],
] as const;

export function ClassDrawer({ gymClass, onClose }: { gymClass: GymClass; onClose: () => void }) {
  const { t } = useT();
  const { id, booked, capacity, bookings } = gymClass;
  // A cancelled class switches off both rights below whatever the user's permissions are, which
  // leaves the drawer for reading only.
  const live = gymClass.status !== 'cancelled';
  const mayManage = useApp((app) => app.can('gym.manage_classes')) && live;
  const mayBook = useApp((app) => app.can('gym.check_in')) && live;
  const [editing, setEditing] = useState(false);
  const { attempt } = useAttempt();
  // Takes a function and not a promise, so that the call starts inside `attempt`. The answer isn't
  // used here: a new booking or mark shows once the parent passes a newer `gymClass`.
  const send = (request: () => Promise<unknown>) => attempt(request, { failed: t('trades.update_failed') });

  return (
    <Drawer width="min(560px, 100vw)" title={gymClass.name} onClose={onClose}>
      <Stack>
        <Row>
          {!live && <Badge tone="bad">{t('trades.gym.class_cancelled')}</Badge>}
          <Dotted
            texts={[
              dateTime(gymClass.starts_at),
              t('trades.gym.minutes', { count: gymClass.duration_minutes }),
              gymClass.trainer_name ?? t('trades.gym.no_trainer'),
              gymClass.location,
            ]}
          />
        </Row>
        {gymClass.notes && <p className="gym-note">{gymClass.notes}</p>}
        {mayManage && (
          <Row>
            <Button onClick={() => setEditing(true)}>{t('common.actions.edit')}</Button>
            <Button
              variant="danger"
              className="push"
              onClick={() => send(() => call('gym.cancelClass', { id }))}
            >
              {t('trades.gym.cancel_class')}
            </Button>
          </Row>
        )}
        {mayBook && (
          <Field label={t('trades.gym.book_member')} hint={t('trades.gym.places', { booked, capacity })}>
            <MemberPicker
              onPick={({ customer_id }) => send(() => call('gym.book', { class_id: id, customer_id }))}
            />
          </Field>
        )}
        {bookings.length === 0 ? (
          <p className="gym-note">{t('trades.gym.no_bookings')}</p>
        ) : (
          <ul className="gym-lines">
            {bookings.map((booking) => (
              <li key={booking.id}>
                <span className="gym-main">{booking.customer_name}</span>
                <Badge tone={BOOKING_TONE[booking.status]}>{t(`trades.gym.booking.${booking.status}`)}</Badge>
                {mayBook &&
                  booking.status !== 'cancelled' &&
                  MARKS.map(([status, icon]) => (
                    <IconButton
                      key={status}
                      icon={icon}
                      label={`${t(`trades.gym.booking.${status}`)}: ${booking.customer_name}`}
                      onClick={() => send(() => call('gym.setBooking', { id: booking.id, status }))}
                    />
                  ))}
              </li>
            ))}
          </ul>
        )}
      </Stack>
      {editing && <ClassEditor gymClass={gymClass} onClose={() => setEditing(false)} />}
    </Drawer>
  );
}
