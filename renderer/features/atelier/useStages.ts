import { titleCase } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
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
  const options = useSettings().fashion.stages.map(({ code, label }) => ({
    value: code,
    label: stageWord(words, code, label),
  }));
  const worked = options.filter(({ value }) => !WAITING_STAGES.includes(value));
  if (!worked.some(({ value }) => value === 'qc'))
    worked.push({ value: 'qc', label: words.t('fashion.workers.qc_batch') });
  const wordFor = (code: string) =>
    options.find(({ value }) => value === code)?.label ?? batchStatusLabel(words, code, titleCase(code));
  return { options, worked, wordFor };
}
