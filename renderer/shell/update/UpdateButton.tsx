/*
 * Shows the current stage of an update as a button, or nothing when there is no stage.
 * `useUpdatePrompt` does the work: it supplies the stage and texts, and a press calls its `go`,
 * which asks before it acts.
 */
import { Download, LoaderCircle, RefreshCw } from 'lucide-react';
import { useLocation } from 'react-router';

import { useT } from '../../core/language.ts';
import { Button, Icon, useSurface } from '../../kit/index.ts';
import { useUpdatePrompt } from './useUpdatePrompt.ts';

/** Where customers are being served, so that a question would be in the way. */
const BUSY_SCREENS = /^\/(pos|kds|restaurant|waiter|order-ahead|atelier\/scan|inventory\/counts)(\/|$)/;

export function UpdateButton() {
  const { t } = useT();
  const { isPhone } = useSurface();
  // The path decides whether the hook may ask by itself. "/pos" and "/pos/12" hold it back, but
  // "/postings" does not, as a slash or the end must follow the name.
  const { status, stage, version, title, busy, go } = useUpdatePrompt(
    !BUSY_SCREENS.test(useLocation().pathname),
  );
  if (!stage) return null;

  if (stage === 'downloading') {
    const label = t('shell.update.downloading', { version });
    // Null means that no progress is known and shows the spinner alone, while 0 does show as 0%.
    const progress = status?.progress ?? null;
    return (
      <Button variant="subtle" title={label} aria-label={label} aria-busy>
        <Icon icon={LoaderCircle} className="spin" />
        {progress !== null && <span className="num">{Math.round(progress)}%</span>}
      </Button>
    );
  }
  if (stage === 'deferred') {
    const label = t('shell.update.after_hours', { version });
    return (
      <Button
        variant="subtle"
        iconOnly
        icon={Download}
        title={label}
        aria-label={label}
        loading={busy}
        onClick={() => go()}
      />
    );
  }
  // `go` is called without an argument here, since its first parameter says that the question came
  // unasked.
  const label = t('shell.update.button');
  return (
    <Button
      variant="primary"
      size="sm"
      icon={stage === 'manual' || stage === 'store' ? Download : RefreshCw}
      iconOnly={isPhone}
      title={title}
      aria-label={label}
      loading={busy}
      onClick={() => go()}
    >
      {!isPhone && label}
    </Button>
  );
}
