import { BATCH_STATUSES, isOpenBatch } from '../../../shared/fashion/production.ts';
import { useApp } from '../../core/app.ts';
import { titleCase } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { useMakingT } from '../making/index.ts';
import { useSettings } from '../settings/index.ts';
import { batchStatusLabel, stageWord } from './words.ts';

/** Nobody works on a garment at these stages. */
const WAITING_STAGES = ['received', 'ready', 'delivered'];

/**
 * The workshop's stages as options, those of them at which people work, and the word for any stage code: a task may
 * also name a batch's status.
 */
export function useStages() {
  const words = useT();
  const making = useMakingT();
  const hasWorkshop = useApp((app) => app.profile?.family === 'fashion' || app.moduleOn('atelier'));
  const { stages } = useSettings().fashion;
  // A bakery or a factory has no garments: its people work on batches, at the stages that its bills of materials name.
  const options = hasWorkshop
    ? stages.map(({ code, label }) => ({ value: code, label: stageWord(words, code, label) }))
    : BATCH_STATUSES.filter((status) => status !== 'planned' && isOpenBatch(status)).map((status) => ({
        value: status,
        label: batchStatusLabel(making, status),
      }));
  const worked = options.filter(({ value }) => !WAITING_STAGES.includes(value));
  if (!worked.some(({ value }) => value === 'qc'))
    worked.push({ value: 'qc', label: words.t('fashion.workers.qc_batch') });
  const wordFor = (code: string) =>
    options.find(({ value }) => value === code)?.label ?? batchStatusLabel(making, code, titleCase(code));
  return { options, worked, wordFor };
}
