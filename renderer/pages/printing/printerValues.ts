import type { ChannelInput } from '../../../main/ipc/schemas/index.ts';
import type { PrinterProfile } from '../../../main/services/settings/records.ts';
import { readNumber } from '../../../shared/typedNumbers.ts';

export const PRINTER_KINDS = ['receipt', 'kitchen', 'label', 'a4'] as const;
export const CONNECTIONS = ['system', 'network', 'usb', 'preview'] as const;

/** Plugged into one computer. All others stand in a branch. */
export const isAttached = (connection: string | null) => connection === 'system' || connection === 'usb';

export type PrinterValues = ReturnType<typeof printerValues>;

/** The form's values for a stored printer, or for a new one. */
export function printerValues(printer: PrinterProfile | null) {
  const connection = CONNECTIONS.find((known) => known === printer?.connection) ?? 'system';
  const address = printer?.address ?? '';
  const category_ids = printer ? categoryIdsOf(printer) : [];
  return {
    name: printer?.name ?? '',
    kind: PRINTER_KINDS.find((known) => known === printer?.kind) ?? 'receipt',
    connection,
    // Kept apart, so that an IP address never becomes the name of a system printer when the connection changes.
    address: connection === 'network' ? address : '',
    branch_id: printer?.branch_id ?? null,
    systemName: connection === 'network' ? '' : address,
    label_language: printer?.label_language === 'zpl' ? ('zpl' as const) : ('tspl' as const),
    dpi: printer?.dpi ?? 203,
    paper_width: printer?.paper_width || 80,
    print_left_mm: String(printer?.print_left_mm ?? ''),
    print_width_mm: String(printer?.print_width_mm ?? ''),
    is_default: printer?.is_default === 1,
    is_active: printer?.is_active !== 0,
    limited: category_ids.length > 0,
    category_ids,
  };
}

export function printerInput(values: PrinterValues): ChannelInput<'settings.savePrinter'> {
  const { kind, connection, paper_width, is_default, is_active, category_ids, branch_id } = values;
  const placed = (text: string) => (isPlaceable(values) ? readNumber(text) : null);
  return {
    name: values.name.trim(),
    kind,
    connection,
    address: (connection === 'network' ? values.address.trim() : values.systemName) || null,
    branch_id: isAttached(connection) ? null : branch_id,
    paper_width,
    is_default,
    is_active,
    category_ids: values.limited && category_ids.length > 0 ? category_ids : null,
    label_language: kind === 'label' ? values.label_language : null,
    dpi: kind === 'label' ? values.dpi : null,
    print_left_mm: placed(values.print_left_mm),
    print_width_mm: placed(values.print_width_mm),
  };
}

/** A roll printer whose driver decides where on the paper the print lands. */
export function isPlaceable({ kind, connection, paper_width }: PrinterValues): boolean {
  return (
    isAttached(connection) &&
    (paper_width === 58 || paper_width === 80) &&
    (kind === 'receipt' || kind === 'kitchen')
  );
}

/** A stored list that can't be read counts as no limit. */
export function categoryIdsOf({ category_ids }: PrinterProfile): number[] {
  try {
    return JSON.parse(category_ids ?? '[]')
      .map(Number)
      .filter(Boolean);
  } catch {
    return [];
  }
}
