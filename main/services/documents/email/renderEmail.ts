import { docWords } from '../docWords.ts';
import type { EmailBlock, EmailFact, EmailSpec } from './content.ts';
import { emailPage } from './page.ts';
import { emailText } from './plainText.ts';

export type RenderedEmail = { html: string; text: string };

/** Lays out any e-mail of the program, as a branded page and as plain text. The caller writes the subject. */
export function renderEmail(spec: EmailSpec): RenderedEmail {
  const words = docWords(spec.t);
  return { html: emailPage(spec, words), text: emailText(spec, words.t) };
}

type TextEmail = Pick<EmailSpec, 'brand' | 't' | 'eyebrow' | 'tone' | 'reason' | 'unsubscribe'> & {
  subject: string;
  body: string;
};

/** Puts a message that was written as plain text on the branded page. Runs of "Label: value" lines become facts. */
export function renderTextEmail({ subject, body, ...frame }: TextEmail): RenderedEmail {
  const paragraphs = body
    .replaceAll('\r\n', '\n')
    .split(/\n{2,}/)
    .flatMap((paragraph) => paragraph.trim() || []);
  const intro: string[] = [];
  const blocks: EmailBlock[] = [];
  for (const paragraph of paragraphs) {
    const facts = factsOf(paragraph);
    if (facts) blocks.push({ facts });
    else if (blocks.length > 0) blocks.push({ paragraphs: [paragraph] });
    else intro.push(paragraph);
  }
  return renderEmail({ ...frame, preheader: paragraphs[0]?.slice(0, 140), headline: subject, intro, blocks });
}

function factsOf(paragraph: string): EmailFact[] | null {
  const lines = paragraph.split('\n');
  const facts = lines.flatMap((line): EmailFact[] => {
    const [, label, value] = /^([^:]{1,40}):\s+(\S.*)$/s.exec(line.trim()) ?? [];
    return label && value ? [[label.trim(), value]] : [];
  });
  return lines.length >= 2 && facts.length === lines.length ? facts : null;
}
