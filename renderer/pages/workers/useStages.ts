import { titleCase } from '../../core/formatting.ts';
import { useT } from '../../core/language.ts';
import { batchStatusLabel, stageWord } from '../../features/atelier/index.ts';
import { useSettings } from '../../features/settings/index.ts';

/** The workshop's stages as options, and the word for any stage code: a task may also name a batch's status. */
export function useStages() {
  const words = useT();
  const options = useSettings().fashion.stages.map(({ code, label }) => ({
    value: code,
    label: stageWord(words, code, label),
  }));
  const wordFor = (code: string) =>
    options.find(({ value }) => value === code)?.label ?? batchStatusLabel(words, code, titleCase(code));
  return { options, wordFor };
}
