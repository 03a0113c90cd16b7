import type { MessageDescriptor } from '../../../shared/i18n/descriptor.ts';
import type { ServiceContext } from '../../context.ts';
import type { CsvFile } from '../../platform/csv.ts';
import { platform } from '../../platform/platform.ts';
import type { SavedCsv } from '../../platform/records.ts';
import { today } from './clock.ts';
import { type CoveredDays, daysInName } from './daysInName.ts';

/** Opens the save dialog, suggesting a file name with the days that the file covers, or else with today's date. */
export async function saveCsv(
  ctx: ServiceContext,
  title: MessageDescriptor,
  name: string,
  { csv, rows }: CsvFile,
  days: CoveredDays | null = null,
): Promise<SavedCsv> {
  const saved = await platform().saveFile({
    title,
    suggestedName: `${name}-${daysInName(days, today(ctx))}.csv`,
    contents: csv,
    mimeType: 'text/csv',
  });
  return { ...saved, rows };
}
