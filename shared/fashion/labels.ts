import type { Translator } from '../i18n/translator.ts';
import { DEFAULT_FASHION_STAGES, type FashionStage } from './stages.ts';

/** A stage that still has its first label is translated; what the shop calls it stands as typed. */
export function fashionStageLabel(t: Translator, stage: FashionStage): string {
  const isUnchanged = DEFAULT_FASHION_STAGES.some(
    ({ code, label }) => code === stage.code && label === stage.label,
  );
  return isUnchanged ? t.tk(`business.fashion_stage.${stage.code}`, undefined, stage.label) : stage.label;
}
