import type { Translator } from '../../../../shared/i18n/translator.ts';
import { type EmailBlock, type EmailSpec, footerLines } from './content.ts';

/** The text part of an e-mail. */
export function emailText(spec: EmailSpec, t: Translator): string {
  const { brand, eyebrow, summary, reason } = spec;
  const sections = [
    [eyebrow?.toUpperCase(), spec.headline],
    ...(spec.intro ?? []).map((paragraph) => [paragraph]),
    summary ? [`${summary.label}: ${summary.value}`, summary.caption] : [],
    ...(spec.blocks ?? []).map(blockLines),
    ...(spec.closing ?? []).map((paragraph) => [paragraph]),
    ['--', brand.name, ...footerLines(brand, t)],
    [reason],
  ];
  return sections
    .map((lines) => lines.filter(Boolean).join('\n'))
    .join('\n\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim();
}

function blockLines({ title, facts = [], table, totals = [], paragraphs = [] }: EmailBlock) {
  const rows = (table?.rows ?? []).flatMap(({ cells: [first = '', ...rest], note }) => {
    const others = rest.filter(Boolean).join(' · ');
    return [`  ${first}${others && ` — ${others}`}`, note && `    ${note}`];
  });
  return [
    title?.toUpperCase(),
    ...facts.map(([label, value]) => `  ${label}: ${value}`),
    ...rows,
    ...totals.map(({ label, value, strong }) => `  ${strong ? label.toUpperCase() : label}: ${value}`),
    ...paragraphs.map((paragraph) => `  ${paragraph}`),
  ];
}
