/*
 * Fetches the pending notices for the current sign-in and puts the first unanswered one in a
 * dialog. Showing it records "seen"; answering it records "acknowledged" or "dismissed", and only
 * then does the next one take its place. A change event fetches the list again, while the ids
 * answered here are kept locally, so an answered notice goes away without waiting for a new list.
 */
import { ExternalLink, Info, OctagonAlert, TriangleAlert } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';

import type { PlatformNotice } from '../../main/services/platformNotices/records.ts';
import { useApp } from '../core/app.ts';
import { call, onEvent } from '../core/calls.ts';
import { date } from '../core/formatting.ts';
import { useT } from '../core/language.ts';
import { useQuery } from '../core/queries.ts';
import { Button, Icon, Modal, Stack, useAttempt } from '../kit/index.ts';
import { useWhenNotBusy } from './useWhenNotBusy.ts';
import './platformNotices.css';

const ICONS = { critical: OctagonAlert, warning: TriangleAlert, info: Info };

/** Shows the notices from the makers of the program that are due for this person, one at a time. */
export function PlatformNotices() {
  const signed_in_at = useApp((app) => app.signedInAt ?? undefined);
  const { data, revalidate } = useQuery('notices.pending', { signed_in_at }, { live: false });
  useEffect(() => onEvent('event.noticesChanged', revalidate), [revalidate]);
  const [answered, setAnswered] = useState<readonly number[]>([]);
  const [notice, ...others] = (data ?? []).filter(({ id }) => !answered.includes(id));
  // Everything after this works with shown and not notice, so a notice that is held back isn't
  // recorded as seen.
  const shown = useWhenNotBusy(notice !== undefined) ? notice : undefined;

  // A fetched list can bring the same notice as a new object and run the effect again; the
  // remembered ids keep it from being recorded twice. The id is added before the call, so a failed
  // report isn't repeated while this component stays mounted.
  const seen = useRef(new Set<number>());
  useEffect(() => {
    if (!shown || seen.current.has(shown.id)) return;
    seen.current.add(shown.id);
    call('notices.record', { id: shown.id, action: 'seen' }).catch(() => {});
  }, [shown]);

  if (!shown) return null;
  // The key gives the next notice a dialog of its own, with no busy state left over from the last.
  return (
    <NoticeDialog
      key={shown.id}
      notice={shown}
      following={others.length}
      onAnswered={() => setAnswered([...answered, shown.id])}
    />
  );
}

type NoticeDialogProps = { notice: PlatformNotice; following: number; onAnswered: () => void };

/** No button takes the focus: the Enter that ends a scan must not answer the notice. */
function NoticeDialog({ notice, following, onAnswered }: NoticeDialogProps) {
  const { t } = useT();
  const { attempt, busy } = useAttempt();
  const { id, severity, display, title, body, link_url, link_label, ends_at } = notice;
  const mustAcknowledge = display === 'until_acknowledged';
  // The end date is named only for repeating notices: "daily" with an end date uses the
  // daily_until text, while "until_acknowledged" keeps its plain text even with one.
  const howOften =
    ends_at && (display === 'daily' || display === 'every_sign_in')
      ? t(`shell.notices.how.${display}_until`, { date: date(ends_at) })
      : t(`shell.notices.how.${display}`);

  // Serves the button and the closing of the dialog alike, hence the busy check. The notice counts
  // as answered only once the call succeeds; after a failure it stays and can be answered again.
  function answer() {
    if (busy) return;
    const action = mustAcknowledge ? 'acknowledged' : 'dismissed';
    void attempt(() => call('notices.record', { id, action }).then(onAnswered), {
      failed: t('common.toast.did_not_work'),
    });
  }

  return (
    <Modal
      size="sm"
      title={title}
      description={t('shell.notices.from')}
      dismissible={!mustAcknowledge}
      onClose={answer}
      footer={
        <>
          {link_url && (
            <Button
              type="button"
              icon={ExternalLink}
              onClick={() => call('app.openExternal', { url: link_url }).catch(() => {})}
            >
              {link_label ?? t('shell.notices.open_link')}
            </Button>
          )}
          <Button type="button" variant="primary" loading={busy} onClick={answer}>
            {t(mustAcknowledge ? 'shell.notices.understood' : 'shell.notices.close')}
          </Button>
        </>
      }
    >
      <div className="platform-notice" data-severity={severity}>
        <span>
          <Icon icon={ICONS[severity]} size={20} />
        </span>
        <Stack gap="s">
          {body && <p dir="auto">{body}</p>}
          <small>{howOften}</small>
          {following > 0 && <small>{t('shell.notices.more', { count: following })}</small>}
        </Stack>
      </div>
    </Modal>
  );
}
