import { englishCatalogue, type MessageCatalogue } from './english.ts';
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

function writeNodes(nodes: readonly MessageNode[], inPlural = false): string {
  return nodes.map((node) => writeNode(node, inPlural)).join('');
}

function writeNode(node: MessageNode, inPlural: boolean): string {
  if (typeof node === 'string') {
    return node
      .replace(/'/g, "''")
      .replace(inPlural ? /[{}<#]/g : /[{}<]/g, "'$&'")
      .replace(/[a-z]/gi, (letter) => ACCENTED[PLAIN.indexOf(letter)] ?? letter);
  }
  if (node.type === 'pound') return '#';
  if (node.type === 'tag') return `<${node.name}>${writeNodes(node.children, inPlural)}</${node.name}>`;
  if (node.type === 'arg') return `{${[node.name, node.format, node.style].filter(Boolean).join(', ')}}`;
  const kind = node.type === 'select' ? 'select' : node.ordinal ? 'selectordinal' : 'plural';
  const offset = node.type === 'plural' && node.offset ? `offset:${node.offset} ` : '';
  const options = [...node.options].map(
    ([selector, branch]) => `${selector} {${writeNodes(branch, inPlural || node.type === 'plural')}}`,
  );
  return `{${node.name}, ${kind}, ${offset}${options.join(' ')}}`;
}

/** The whole catalogue in a made-up language. */
export function testCatalogue(dir: 'ltr' | 'rtl'): MessageCatalogue {
  // Right-to-left marks give Latin letters the neighbourhood that Arabic ones have: signs and numbers move as there.
  const mark = dir === 'rtl' ? '\u200F' : '';
  return new Map([...englishCatalogue()].map(([key, text]) => [key, mark + disguise(text) + mark]));
}
