/*
 * Shows a small button in the till's bar when an update has something to offer, with an icon and
 * label that follow its stage. Pressed during a sale, it only says that the update can be made
 * afterwards.
 */
import { Download, RefreshCw } from 'lucide-react';
import { useStore } from 'zustand';

import { useT } from '../../../core/language.ts';
import { Button, useToast } from '../../../kit/index.ts';
import { useUpdatePrompt } from '../../../shell/update/useUpdatePrompt.ts';
import { useTill, useTillSettings, useTillState } from '../tillContext.ts';

/** Offers an update between sales, never during one. */
export function TillUpdateChip() {
  const { t } = useT();
  const toast = useToast();
  const { till_layout } = useTillSettings();
  // Reduced to a boolean, so that typing draws the chip again only when the box turns empty or
  // stops being so.
  const searching = useStore(useTill().search, Boolean);
  const idle =
    useTillState(({ sale, busy, sheet }) => sale.lines.length === 0 && !busy && !sheet) && !searching;
  const { status, stage, version, title, busy, go } = useUpdatePrompt(idle);
  const downloading = stage === 'downloading';
  // A download shows its progress only if the update was pushed; other downloads stay out of the
  // cashier's sight.
  if (!stage || stage === 'deferred' || (downloading && !status?.pushed)) return null;

  const offer = stage === 'reload' ? title : t('pos.header.update_label', { version });
  const label = downloading ? t('shell.update.downloading', { version }) : offer;
  return (
    <Button
      className="till-update"
      variant={till_layout === 'classic' ? 'ghost' : 'quiet'}
      iconOnly
      icon={stage === 'store' ? Download : RefreshCw}
      title={label}
      aria-label={label}
      loading={downloading || busy}
      onClick={() => (idle ? go() : toast.push({ title: t('pos.header.update_after_sale'), level: 'info' }))}
    />
  );
}
