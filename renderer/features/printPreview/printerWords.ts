import type { ListedPrinter } from '../../../main/services/settings/records.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { titleCase } from '../../core/formatting.ts';

export function printerKindLabel({ tk }: Translator, kind: string): string {
  return tk(`settings.printers.kind_short.${kind}`, undefined, titleCase(kind));
}

/** Where the paper comes out. A profile without a connection is a printer of the system. */
export function connectionLabel(
  { tk }: Translator,
  { connection, computer }: Pick<ListedPrinter, 'connection' | 'computer'>,
): string {
  if (computer) return computer;
  return tk(`settings.printers.connection_short.${connection ?? 'system'}`, undefined, titleCase(connection));
}
