/*
 * Warns that one record is holding sync up, with its name, the advice, the time since when and the
 * error.
 */
import { CloudAlert } from 'lucide-react';

import type { SyncBlock } from '../../../shared/sync/syncStatus.ts';
import { relative } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { Notice } from '../../kit/index.ts';

/** Names the one record that holds sync up, and says what to do about it. */
export function SyncHeldBack({ block: { direction, label, since, error } }: { block: SyncBlock }) {
  const { t } = useT();
  // The direction picks both the explanation and the advice, so each direction needs two texts in
  // the translations. An empty label falls back to the unnamed wording.
  return (
    <Notice tone="warn" icon={CloudAlert}>
      <strong>{t('settings.sync.held.title')}</strong>
      <p>{t(`settings.sync.held.${direction}`, { label: label || t('settings.sync.held.unnamed') })}</p>
      <p>{t(`settings.sync.held.${direction}_fix`)}</p>
      <small>
        {t('settings.sync.held.since', { when: relative(since) })} · <bdi>{error}</bdi>
      </small>
    </Notice>
  );
}
