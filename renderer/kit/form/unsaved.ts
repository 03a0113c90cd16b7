import { useCallback, useEffect, useRef } from 'react';
import { useBlocker } from 'react-router';
import { useT } from '../../core/language.ts';
import { useConfirm } from '../panels/Confirm.tsx';

type Changes = {
  /** Whether leaving now would lose something. */
  unsaved: () => boolean;
  /** Asks in the page's own words whether it may go, and throws it away. */
  discard?: () => Promise<boolean>;
};

/** One entry for each form on the screen. */
const forms = new Set<{ current: Changes }>();

const changedForms = () => [...forms].filter(({ current }) => current.unsaved());

export function hasUnsavedChanges(): boolean {
  return changedForms().length > 0;
}

/** Makes navigation and reload ask first while `unsaved()` is true. `useForm` does this by itself. */
export function useUnsavedChanges(unsaved: Changes['unsaved'], discard?: Changes['discard']): void {
  const latest = useRef<Changes>({ unsaved });
  latest.current = { unsaved, discard };
  useEffect(() => {
    forms.add(latest);
    return () => void forms.delete(latest);
  }, []);
}

/** Asks whether the changes may be thrown away. */
export function useConfirmDiscard(): () => Promise<boolean> {
  const { t } = useT();
  const confirm = useConfirm();
  return useCallback(
    () =>
      confirm({
        title: t('common.discard.title'),
        message: t('common.discard.message'),
        confirmLabel: t('common.discard.confirm'),
        cancelLabel: t('common.discard.keep'),
      }),
    [t, confirm],
  );
}

/** As `useConfirmDiscard`, for leaving the whole page. */
function useConfirmLeaving(): () => Promise<boolean> {
  const confirmDiscard = useConfirmDiscard();
  return useCallback(() => {
    const own = changedForms().find(({ current }) => current.discard);
    return own ? own.current.discard!() : confirmDiscard();
  }, [confirmDiscard]);
}

/** Mounted once, inside the router: asks before another page, another tab or a reload loses unsaved changes. */
export function UnsavedChangesGuard(): null {
  const confirmLeaving = useConfirmLeaving();
  const blocker = useBlocker(
    ({ currentLocation: from, nextLocation: to }) =>
      (from.pathname !== to.pathname || tabOf(from) !== tabOf(to)) && hasUnsavedChanges(),
  );
  useEffect(() => {
    if (blocker.state !== 'blocked') return;
    let current = true;
    void confirmLeaving().then((discard) => current && (discard ? blocker.proceed() : blocker.reset()));
    return () => {
      current = false;
    };
  }, [blocker, confirmLeaving]);

  useEffect(() => {
    let discarded = false;
    // The desktop program never shows the browser's own question, so the reload keys get ours.
    async function onKeyDown(event: KeyboardEvent) {
      const reloads = event.key === 'F5' || ((event.ctrlKey || event.metaKey) && event.code === 'KeyR');
      if (!reloads || event.defaultPrevented || !hasUnsavedChanges()) return;
      event.preventDefault();
      discarded = await confirmLeaving();
      if (discarded) location.reload();
    }
    function onBeforeUnload(event: BeforeUnloadEvent) {
      if (!discarded && hasUnsavedChanges()) event.preventDefault();
    }
    window.addEventListener('keydown', onKeyDown);
    window.addEventListener('beforeunload', onBeforeUnload);
    return () => {
      window.removeEventListener('keydown', onKeyDown);
      window.removeEventListener('beforeunload', onBeforeUnload);
    };
  }, [confirmLeaving]);
  return null;
}

function tabOf({ search }: { search: string }): string | null {
  return new URLSearchParams(search).get('tab');
}

/**
 * For the `onClose` of a sheet: it asks first when a `Form` in the sheet has changes, or while `unsaved()` is true of
 * what the sheet itself holds.
 */
export function useGuardedClose(onClose: () => void, unsaved: Changes['unsaved'] = () => false) {
  const confirmDiscard = useConfirmDiscard();
  useUnsavedChanges(unsaved);
  return async () => {
    const changed = unsaved() || document.querySelector('.sheet-layer:not([inert]) form[data-changed]');
    if (!changed || (await confirmDiscard())) onClose();
  };
}
