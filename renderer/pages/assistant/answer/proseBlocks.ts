/** The little markdown that answers may use: lists, headings and bold. Everything else is plain text. */

export type ProseBlock =
  { kind: 'ul' | 'ol'; items: string[] } | { kind: 'heading' | 'paragraph'; text: string };

const BULLET = /^\s*[-*•]\s+/;
const NUMBERED = /^\s*\d+[.)]\s+/;
const HEADING = /^#{1,4}\s+/;

export function proseBlocks(text: string): ProseBlock[] {
  return text
    .replaceAll('\r', '')
    .split(/\n{2,}/)
    .flatMap((block) => readBlock(block.split('\n').filter((line) => line.trim())));
}

function readBlock(lines: string[]): ProseBlock[] {
  const [first, ...rest] = lines;
  if (first === undefined) return [];
  for (const [kind, start] of [
    ['ul', BULLET],
    ['ol', NUMBERED],
  ] as const) {
    if (lines.every((line) => start.test(line)))
      return [{ kind, items: lines.map((line) => line.replace(start, '')) }];
  }
  if (!HEADING.test(first)) return [{ kind: 'paragraph', text: lines.join('\n') }];
  const heading = { kind: 'heading', text: first.replace(HEADING, '') } as const;
  return rest.length > 0 ? [heading, { kind: 'paragraph', text: rest.join('\n') }] : [heading];
}

/** Plain and bold runs in turn, starting with a plain one. */
export function boldRuns(text: string): string[] {
  return text.split(/\*\*([^*]+)\*\*/);
}
