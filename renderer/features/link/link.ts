/*
 * Says whether this program can link tills, follows the state of the link through events, and
 * words the question to ask before leaving it.
 */
import { useEffect, useState } from 'react';

import type { LanStatus } from '../../../main/services/link/records.ts';
import { onEvent } from '../../core/calls.ts';
import { appKind } from '../../core/hostVersion.ts';
import { useT } from '../../core/language.ts';
import type { ConfirmOptions } from '../../kit/index.ts';

/** Only the desktop program links tills. */
export function lanAvailable(): boolean {
  return appKind() === 'desktop';
}

/**
 * Asks for nothing itself: the result is `initial`, possibly undefined, until the first event
 * arrives. From then on the latest event wins, even over a newer `initial`.
 */
export function useLanStatus(initial?: LanStatus): LanStatus | undefined {
  const [latest, setLatest] = useState<LanStatus>();
  useEffect(() => onEvent('event.lanStatus', setLatest), []);
  return latest ?? initial;
}

export function useLeaveQuestion(): ConfirmOptions {
  const { t } = useT();
  return {
    title: t('settings.lan.leave_title'),
    message: t('settings.lan.leave_message'),
    confirmLabel: t('settings.lan.leave'),
  };
}
