import { useCallback, useRef, useState } from 'react';

import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';

/** One document before it is printed. */
export type PrintPreviewRequest = {
  jobType: ChannelInput<'printing.plan'>['job_type'];
  title: string;
  /** The document's number. */
  reference?: string;
  /** What the document is of, such as "sale" and the sale's id. */
  source?: string;
  sourceId?: number;
  /** The kitchen station whose own printers it goes to. */
  station?: string;
  /** That station's id, which leaves out the printers of other stations. */
  stationId?: number;
  /** Missing while it is still being prepared. */
  html?: string;
};

/** Holds the document that a screen shows in its `PrintPreview`. */
export function usePrintPreview() {
  const [request, setRequest] = useState<PrintPreviewRequest | null>(null);
  const latest = useRef<PrintPreviewRequest | null>(null);

  const show = useCallback((next: PrintPreviewRequest | null) => {
    latest.current = next;
    setRequest(next);
  }, []);
  const hide = useCallback(() => show(null), [show]);

  /** Opens at once and fills in the document when it has come. A failure closes the preview and is the caller's. */
  const showAsync = useCallback(
    async (next: PrintPreviewRequest, loadHtml: () => Promise<string>) => {
      show(next);
      try {
        const html = await loadHtml();
        if (latest.current === next) show({ ...next, html });
      } catch (failure) {
        if (latest.current === next) hide();
        throw failure;
      }
    },
    [show, hide],
  );

  return { request, open: request !== null, show, showAsync, hide };
}
