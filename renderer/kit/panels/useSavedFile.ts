/*
 * Turns the result of a save into a toast. A cancelled save says nothing and one without a path
 * gives a warning; otherwise the path is shown with two buttons that ask for the file to be shown
 * or opened. If that fails, a second toast says so, as the first one leaves once its button is
 * pressed.
 */
import { ExternalLink, FolderOpen } from 'lucide-react';
import { useCallback } from 'react';
import type { FileActionResult, SavedFileResult } from '../../../main/platform/records.ts';
import { call } from '../../core/calls.ts';
import { useT } from '../../core/language.ts';
import { errorMessage, storedText } from '../../core/refusals.ts';
import { useToast } from './Toast.tsx';

/** Tells where a file went that a request wrote for the person, and offers to show or open it. */
export function useSavedFile(): (saved: SavedFileResult, message: { title: string; body?: string }) => void {
  const toast = useToast();
  const { t } = useT();
  return useCallback(
    (saved, { title, body }) => {
      const { path } = saved;
      // Tested before the path, so that a cancelled save is not reported as one that saved
      // nothing.
      if (saved.cancelled) return;
      if (!path) {
        toast.push({ title: t('common.saved_file.nothing_saved'), level: 'warning' });
        return;
      }
      const failed = (reason?: string) =>
        toast.push({ title: t('common.saved_file.cannot_open'), body: reason, level: 'warning' });
      // An action can fail in two ways, by answering without `ok` or by rejecting. Both end in the
      // same warning.
      const attempt = (action: Promise<FileActionResult>) =>
        action.then(
          ({ ok, message }) => void (ok || failed(message && storedText(message))),
          (failure) => failed(errorMessage(failure)),
        );
      toast.push({
        title,
        body: body ? `${body} · ${path}` : path,
        level: 'success',
        actions: [
          {
            label: t('common.saved_file.show'),
            icon: FolderOpen,
            onClick: () => attempt(call('app.revealFile', { path })),
          },
          {
            label: t('common.saved_file.open'),
            icon: ExternalLink,
            onClick: () => attempt(call('app.openFile', { path })),
          },
        ],
      });
    },
    [toast, t],
  );
}
