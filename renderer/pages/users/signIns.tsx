/*
 * Shows how and when a person signs in: a short summary for a user row, a history of attempts, and
 * the biometric enrollments with a button to remove each. The summary works from the row it is
 * given, while the other two query by user id and draw nothing while loading or when the list is
 * empty.
 */
import { useState } from 'react';

import type { UserListRow } from '../../../main/services/users/records.ts';
import { call } from '../../core/calls.ts';
import { dateTime, relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useQuery } from '../../core/queries.ts';
import { Trans } from '../../core/Trans.tsx';
import { Badge, Button, RecordLines, Section, useAttempt } from '../../kit/index.ts';
import { biometricMethodLabel, joinKnown, signInMethodLabel } from './labels.ts';
import './users.css';

/** Whoever was seen within this time counts as online. */
const ONLINE_MS = 5 * 60_000;

export function LastSignIn({ person }: { person: UserListRow }) {
  const translator = useT();
  const { t } = translator;
  // Date.now is passed as the initialiser, so the clock is read once on mount and later renders
  // compare against that same moment.
  const [now] = useState(Date.now);
  const { last_login_at, last_seen_at } = person;
  // Seen 4 minutes 59 seconds before counts as online, exactly 5 minutes does not. A time later
  // than the one read on mount gives a negative difference and also counts as online.
  const online = last_seen_at !== null && now - Date.parse(last_seen_at) < ONLINE_MS;
  // Being online is enough to get past this line without a recorded sign-in. Anyone offline who
  // gets past it has a sign-in time, so the relative time below has a date to fall back on when
  // last_seen_at is null.
  if (!last_login_at && !online) return <span className="muted">{t('staff.users.never_signed_in')}</span>;

  const method = signInMethodLabel(translator, person.last_login_method);
  // Device and address of the last sign-in; when neither is known, the small print is left out.
  const origin = joinKnown(person.last_login_device, person.last_login_ip);
  return (
    <span className="last-sign-in">
      {online ? (
        <Badge tone="ok">{t('staff.users.online_now')}</Badge>
      ) : (
        relative(last_seen_at ?? last_login_at)
      )}
      {method && ` · ${method}`}
      {origin && (
        <small
          title={last_login_at ? t('staff.users.signed_in_at', { when: dateTime(last_login_at) }) : undefined}
        >
          {origin}
        </small>
      )}
    </span>
  );
}

export function SignInHistory({ userId }: { userId: number }) {
  const translator = useT();
  const { t } = translator;
  const signIns = useQuery('users.signIns', { user_id: userId }).data;
  // Covers both the undefined data before the answer and an empty answer, so no heading stands
  // over nothing.
  if (!signIns?.length) return null;
  // Only the reason for a wrong code is spelled out. For other reasons the condition gives false,
  // which joinKnown accepts as an unknown part, and the badge alone tells that the attempt failed.
  return (
    <Section title={t('staff.users.recent_sign_ins')}>
      <RecordLines items={signIns}>
        {({ at, ok, method, reason, device, ip }) => (
          <>
            <div>
              {joinKnown(
                dateTime(at),
                signInMethodLabel(translator, method),
                reason === 'code' && t('staff.users.wrong_code'),
              )}
              <small>{joinKnown(device, ip)}</small>
            </div>
            <Badge tone={ok ? 'ok' : 'bad'}>
              {t(ok ? 'staff.users.sign_in_ok' : 'staff.users.sign_in_failed')}
            </Badge>
          </>
        )}
      </RecordLines>
    </Section>
  );
}

export function BiometricDevices({ userId }: { userId: number }) {
  const translator = useT();
  const { t } = translator;
  // One busy flag serves the whole list, so while one removal runs the other buttons are disabled
  // as well.
  const { busy, attempt } = useAttempt();
  const enrollments = useQuery('biometrics.forUser', { user_id: userId }).data;
  if (!enrollments?.length) return null;

  const remove = (id: number) =>
    attempt(() => call('biometrics.remove', { id }), {
      done: t('staff.biometrics.removed'),
      failed: t('staff.roles.could_not_remove'),
    });

  // The device id is cut to its first 8 characters for display only; removal goes by the
  // enrollment's own id. The bdi element keeps the direction of the text it wraps from disturbing
  // the sentence around it.
  return (
    <Section title={t('staff.biometrics.title')}>
      <RecordLines items={enrollments}>
        {({ id, method, device_id, created_at, last_used_at }) => (
          <>
            <div>
              <Trans
                k={last_used_at ? 'staff.biometrics.device_used' : 'staff.biometrics.device'}
                params={{
                  method: biometricMethodLabel(translator, method),
                  device: device_id.slice(0, 8),
                  created: dateTime(created_at),
                  used: dateTime(last_used_at),
                }}
                components={{ id: <bdi /> }}
              />
            </div>
            <Button type="button" size="sm" variant="subtle" disabled={busy} onClick={() => remove(id)}>
              {t('common.actions.remove')}
            </Button>
          </>
        )}
      </RecordLines>
    </Section>
  );
}
