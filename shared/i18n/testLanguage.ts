import { registerCatalogue } from './catalogues.ts';
import { englishCatalogue } from './english.ts';
import { LANGUAGES, type LanguageInfo, offerDeveloperLanguages } from './languages.ts';
import { type MessageNode, parseMessage } from './syntax.ts';

const PLAIN = 'aceilnorsuyACEILNORSUY';
const ACCENTED = 'àçéîļñõŕšûýÅÇÉÎĻÑÕŔŠÛÝ';

/** A message in the made-up language: accented, a third longer and between marks that a cut-off text loses. */
export function disguise(message: string): string {
  const text = writeNodes(parseMessage(message));
  // The right-to-left marks keep the brackets outside in both directions, and show up code that measures texts.
  return `\u200F⟦${text}${'~'.repeat(Math.ceil(message.length / 3))}⟧\u200F`;
}

function writeNodes(nodes: readonly MessageNode[]): string {
  return nodes.map(writeNode).join('');
}

function writeNode(node: MessageNode): string {
  if (typeof node === 'string') {
    return node
      .replace(/'/g, "''")
      .replace(/[{}<#]/g, "'$&'")
      .replace(/[a-z]/gi, (letter) => ACCENTED[PLAIN.indexOf(letter)] ?? letter);
  }
  if (node.type === 'pound') return '#';
  if (node.type === 'tag') return `<${node.name}>${writeNodes(node.children)}</${node.name}>`;
  if (node.type === 'arg') return `{${[node.name, node.format, node.style].filter(Boolean).join(', ')}}`;
  const kind = node.type === 'select' ? 'select' : node.ordinal ? 'selectordinal' : 'plural';
  const offset = node.type === 'plural' && node.offset ? `offset:${node.offset} ` : '';
  const options = [...node.options].map(([selector, branch]) => `${selector} {${writeNodes(branch)}}`);
  return `{${node.name}, ${kind}, ${offset}${options.join(' ')}}`;
}

const english = LANGUAGES[0]!;
const testLanguage: LanguageInfo = {
  ...english,
  code: 'qps',
  name: 'Test language',
  native: disguise('Test'),
};
const testLanguageRtl: LanguageInfo = {
  ...testLanguage,
  code: 'qps-rtl',
  name: 'Test language, right to left',
  native: disguise('Test, right to left'),
  dir: 'rtl',
};

/** Offers the made-up languages beside the real ones: for development builds only. */
export function offerTestLanguages(): void {
  offerDeveloperLanguages([testLanguage, testLanguageRtl]);
  const messages = new Map([...englishCatalogue()].map(([key, text]) => [key, disguise(text)]));
  registerCatalogue('qps', messages, { language: 'qps' });
}
