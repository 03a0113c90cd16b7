/*
 * Draws the two faces of the idle time: a dialog that shows the last seconds, and a cover without
 * any button for when the time is up.
 */
import { Lock } from 'lucide-react';
import { useT } from '../../core/language.ts';
import { Trans } from '../../core/Trans.tsx';
import { Button, EmptyState, Modal } from '../../kit/index.ts';

/**
 * null means that there is no warning and keeps the dialog closed. Its body is built even then,
 * hence the 0 given in place of null.
 */
type IdleWarningProps = { secondsLeft: number | null; onStay: () => void; onSignOut: () => void };

/**
 * Closing the dialog counts as staying; signing out takes its own button.
 */
export function IdleWarning({ secondsLeft, onStay, onSignOut }: IdleWarningProps) {
  const { t } = useT();
  return (
    <Modal
      open={secondsLeft !== null}
      onClose={onStay}
      size="sm"
      title={t('auth.idle.title')}
      footer={
        <>
          <Button onClick={onSignOut}>{t('auth.idle.sign_out_now')}</Button>
          <Button variant="primary" autoFocus onClick={onStay}>
            {t('auth.idle.stay')}
          </Button>
        </>
      }
    >
      <p data-idle-warning>
        <Trans
          k="auth.idle.body"
          params={{ seconds: secondsLeft ?? 0 }}
          components={{ num: <strong className="num" /> }}
        />
      </p>
    </Modal>
  );
}

/** Stands in place of everything while an unattended till could not be signed out yet. */
export function UnattendedCover() {
  const { t } = useT();
  return (
    <main className="gate">
      <EmptyState icon={Lock} title={t('auth.idle.leaving')} message={t('auth.idle.leaving_body')} />
    </main>
  );
}
