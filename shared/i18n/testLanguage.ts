import { registerCatalogue } from './catalogues.ts';
import { englishCatalogue } from './english.ts';
import { LANGUAGES, type LanguageInfo, offerDeveloperLanguages } from './languages.ts';
import { type MessageNode, parseMessage } from './syntax.ts';

const PLAIN = 'aceilnorsuyACEILNORSUY';
const ACCENTED = 'àçéîļñõŕšûýÅÇÉÎĻÑÕŔŠÛÝ';

/** A message in the made-up language: accented, a third longer and between brackets that a cut-off text loses. */
export function disguise(message: string): string {
  const nodes = parseMessage(message);
  return `⟦${writeNodes(nodes)}${'~'.repeat(Math.ceil(lengthOf(nodes) / 3))}⟧`;
}

/** About how many letters a message shows. */
function lengthOf(nodes: readonly MessageNode[]): number {
  return nodes.reduce((length, node) => {
    if (typeof node === 'string') return length + node.length;
    if (node.type === 'tag') return length + lengthOf(node.children);
    if (node.type === 'arg' || node.type === 'pound') return length + 4;
    return length + Math.max(...[...node.options.values()].map(lengthOf));
  }, 0);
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
  const messages = [...englishCatalogue()].map(([key, text]) => [key, disguise(text)] as const);
  registerCatalogue(testLanguage.code, new Map(messages));
  // Right-to-left marks give Latin letters the neighbourhood that Arabic ones have: signs and numbers move as there.
  registerCatalogue(
    testLanguageRtl.code,
    new Map(messages.map(([key, text]) => [key, `\u200F${text}\u200F`])),
  );
}
