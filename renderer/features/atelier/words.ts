/** The services send codes and English labels. These say them in the reader's language, where it has the word. */

import { fashionStageLabel } from '../../../shared/fashion/labels.ts';
import { DEFAULT_MEASUREMENT_TEMPLATES } from '../../../shared/fashion/measurements.ts';
import { QC_CHECKLIST } from '../../../shared/fashion/production.ts';
import type { Translator } from '../../../shared/i18n/translator.ts';
import { wordKey } from '../../../shared/i18n/wordKey.ts';
import { titleCase } from '../../core/formatting.ts';

type Words = Pick<Translator, 'tk'>;

const BUILT_IN_MEASURES = new Set(
  DEFAULT_MEASUREMENT_TEMPLATES.flatMap(({ fields }) => fields.map(({ label }) => label)),
);

/** The text of the key "{group}.{code}", or else the fallback. */
export function codeWord(t: Words, group: string, code: string, fallback = titleCase(code)): string {
  return t.tk(`${group}.${code}`, undefined, fallback);
}

export const statusWord = (t: Words, status: string) => codeWord(t, 'business.status', status);
export const priorityWord = (t: Words, priority: string) => codeWord(t, 'fashion.priority', priority);
export const stageWord = (t: Translator, code: string, label: string) =>
  fashionStageLabel(t, { code, label });

export function batchStatusLabel(t: Words, status: string, fallback = status): string {
  return codeWord(t, 'fashion.batch_status', status, fallback);
}

export function orderTypeWord(t: Words, type: string, fallback?: string): string {
  return codeWord(t, 'fashion.order_type', type, fallback);
}

/** A measurement that the shop named itself keeps its label. */
export function measureWord(t: Words, label: string): string {
  return BUILT_IN_MEASURES.has(label) ? codeWord(t, 'fashion.measure_field', wordKey(label), label) : label;
}

export function qcWord(t: Words, label: string): string {
  return QC_CHECKLIST.some((item) => item === label)
    ? codeWord(t, 'fashion.qc', wordKey(label), label)
    : label;
}

export function genderWord(t: Words, gender: string | null | undefined): string {
  return gender ? codeWord(t, 'fashion.gender', gender, gender) : '';
}
