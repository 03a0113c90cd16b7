/*
 * Turns the update status of the app store into a stage and runs the step that belongs to it,
 * after a question. The question comes from a press through `go`, or from a timer once the screen
 * is quiet and nothing is unsaved or open. `asked` lives outside the hook, so mounting it again
 * does not repeat a question.
 */
import { useEffect, useRef } from 'react';

import { BUILD } from '../../../shared/build.ts';
import { useApp } from '../../core/app.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { hasUnsavedChanges, useAttempt } from '../../kit/index.ts';
import { updateStage } from './updateStage.ts';

/**
 * Also the pause between further looks, as the timer repeats until nothing is in the way.
 */
const ASK_AFTER_MS = 1500;

/**
 * `downloading` has no question, so `go` must return before it looks here.
 */
const QUESTIONS = {
  deferred: ['shell.update.after_hours_message', 'shell.update.download_now'],
  manual: ['shell.update.manual_message', 'shell.update.download'],
  ready: ['shell.update.restart_message', 'shell.update.restart'],
  reload: ['shell.update.reload_message', 'shell.update.reload'],
  store: ['shell.update.store_message', 'shell.update.store'],
} as const;

/** The versions that this window has asked about by itself. */
const asked = new Set<string>();

/** The state of an update, and `go` to ask for its next step. While `quiet`, it asks by itself, once a version. */
export function useUpdatePrompt(quiet: boolean) {
  const { t } = useT();
  const { busy, attempt } = useAttempt();
  const status = useApp((app) => app.update);
  const stage = updateStage(status);
  const version = status?.version ?? '';
  const title = stage === 'reload' ? t('shell.update.reload_title') : t('shell.update.title', { version });

  async function go(unasked = false) {
    if (!stage || stage === 'downloading') return;
    const steps = {
      deferred: () => call('updates.download'),
      manual: () => call('updates.openDownload'),
      ready: () => call('updates.install'),
      reload: async () => location.reload(),
      store: () => call('app.openExternal', { url: status?.download_url ?? BUILD.downloadPage }),
    };
    const [message, confirmLabel] = QUESTIONS[stage];
    await attempt(steps[stage], {
      ask: {
        title,
        message: t(message),
        confirmLabel: t(confirmLabel),
        cancelLabel: t('shell.update.later'),
        tone: 'primary',
        // The Enter that ends a scan or a search must not restart the program.
        focusCancel: unasked,
      },
      failed: t('shell.update.failed'),
    });
  }

  // The effect below restarts only with `key`, so its timer reaches the newest `go` through this
  // ref instead of the one from the render that started it.
  const latest = useRef(go);
  latest.current = go;
  const ready = stage !== null && stage !== 'deferred' && stage !== 'downloading';
  // A version that gets pushed after it was asked about has a new key, "2.4.0:pushed" after
  // "2.4.0", and is asked about once more.
  const key = ready && quiet && version && (status?.pushed ? `${version}:pushed` : version);
  useEffect(() => {
    if (!key || asked.has(key)) return;
    const timer = setInterval(() => {
      if (hasUnsavedChanges() || document.documentElement.hasAttribute('data-sheet-open')) return;
      clearInterval(timer);
      // Noted only when the question is really put. Moving to a busy screen before that clears the
      // timer and leaves the version to be asked about later.
      asked.add(key);
      void latest.current(true);
    }, ASK_AFTER_MS);
    return () => clearInterval(timer);
  }, [key]);

  return { status, stage, version, title, busy, go };
}
