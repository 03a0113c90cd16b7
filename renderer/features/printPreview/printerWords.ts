import type { Translator } from '../../../shared/i18n/translator.ts';
import { titleCase } from '../../core/formatting.ts';

export function printerKindLabel({ tk }: Translator, kind: string): string {
  return tk(`settings.printers.kind_short.${kind}`, undefined, titleCase(kind));
}

/** A profile without a connection is a printer of the system. */
export function connectionLabel({ tk }: Translator, connection: string | null): string {
  return tk(`settings.printers.connection_short.${connection ?? 'system'}`, undefined, titleCase(connection));
}
