/*
 * Exports the stored wording of one language as CSV or JSON, and imports such a file again.
 * Exporting works on the rows already loaded in `stored` and needs no call. Importing reads the
 * file here, leaves the storing to the main process and then refreshes both the list and the
 * wording in use.
 */
import { Download, Upload } from 'lucide-react';
import { useRef } from 'react';

import type { WordingRow } from '../../../../main/services/i18n/records.ts';
import { call } from '../../../core/calls.ts';
import { refreshOverrides, useT } from '../../../core/language.ts';
import type { Query } from '../../../core/queries.ts';
import { Button, useAttempt, useToast } from '../../../kit/index.ts';
import { type ExchangeForm, readExchangeFile, writeExchangeFile } from './exchangeFile.ts';

const KEEP_DOWNLOAD_MS = 60_000;

/**
 * A link that is never added to the page starts the download, and its `download` attribute gives
 * the file its name.
 */
function download(file: File): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = file.name;
  link.click();
  // The browser may still be reading the URL after the click returns, so it is released a minute
  // later and not at once.
  window.setTimeout(() => URL.revokeObjectURL(link.href), KEEP_DOWNLOAD_MS);
}

export function ExchangeButtons({ lang, stored }: { lang: string; stored: Query<WordingRow[]> }) {
  const { t } = useT();
  const { push } = useToast();
  const { busy, attempt } = useAttempt();
  const chooser = useRef<HTMLInputElement>(null);

  function exportAs(form: ExchangeForm) {
    // Rows with neither a text nor a review mark hold nothing to carry over.
    const rows = (stored.data ?? []).filter(({ text, reviewed }) => text || reviewed);
    const file = writeExchangeFile(lang, rows, form);
    download(file);
    push({
      title: t('translations.exported', { count: rows.length }),
      body: t('translations.exported_to', { name: file.name }),
      level: 'success',
    });
  }

  async function importFile(file: File) {
    const rows = await readExchangeFile(file, lang);
    // A file without rows ends here, before any call is made.
    if (rows.length === 0) {
      push({ title: t('translations.import_empty'), level: 'warning' });
      return;
    }
    const { imported, skipped } = await call('i18n.import', { rows });
    // Both are awaited, so the message appears when the new wording can be seen.
    await Promise.all([stored.revalidate(), refreshOverrides()]);
    push({
      title: t('translations.import_done', { count: imported }),
      body: skipped > 0 ? t('translations.import_skipped', { count: skipped }) : undefined,
      level: imported > 0 ? 'success' : 'warning',
    });
  }

  return (
    <>
      {(['csv', 'json'] as const).map((form) => (
        <Button
          key={form}
          type="button"
          icon={Download}
          disabled={!stored.data}
          onClick={() => exportAs(form)}
        >
          {t(`translations.export_${form}`)}
        </Button>
      ))}
      <input
        ref={chooser}
        hidden
        type="file"
        accept=".csv,.json,text/csv,application/json"
        aria-label={t('translations.import_title')}
        onChange={({ target }) => {
          const file = target.files?.[0];
          // The file is taken out first, since clearing the value empties `files`. Without
          // clearing, choosing the same file twice in a row would fire no change event.
          target.value = '';
          if (file) void attempt(() => importFile(file), { failed: t('common.toast.did_not_work') });
        }}
      />
      <Button type="button" icon={Upload} loading={busy} onClick={() => chooser.current?.click()}>
        {t('translations.import')}
      </Button>
    </>
  );
}
