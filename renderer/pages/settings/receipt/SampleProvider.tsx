import { createContext, type ReactNode, useContext } from 'react';

import type { ReceiptPreview } from '../../../../main/services/documents/records.ts';
import type { ReceiptSettings } from '../../../../shared/settings/receipt.ts';
import { type Query, useQuery } from '../../../core/queries.ts';
import { useDebounced } from '../../../kit/index.ts';

const PREVIEW_PAUSE_MS = 120;

type Sample = Pick<Query<ReceiptPreview>, 'data' | 'loading' | 'error'>;

const SampleContext = createContext<Sample>({ data: null, loading: true, error: null });

/** The sample receipt for the settings on the screen. */
export const useSample = () => useContext(SampleContext);

/** Asks for the sample after each pause in the editing. Its answers render only those who use it, not the whole form. */
export function SampleProvider({ receipt, children }: { receipt: ReceiptSettings; children: ReactNode }) {
  const settled = useDebounced(receipt, PREVIEW_PAUSE_MS);
  const sample = useQuery('settings.previewReceipt', { receipt: settled }, { keepPrevious: true });
  return <SampleContext value={sample}>{children}</SampleContext>;
}
