import type { AtelierOrderDetail } from '../../../../main/services/atelier/records.ts';

/** What the order drawer gives each of its dialogs. It reads the order again by itself after a change. */
export type OrderDialogProps = { detail: AtelierOrderDetail; onClose: () => void };
