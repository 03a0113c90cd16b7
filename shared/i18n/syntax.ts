/** One piece of a parsed message. Two texts never stand side by side. */
export type MessageNode =
  | string
  | { type: 'arg'; name: string; format?: 'number' | 'date' | 'time'; style?: string }
  | { type: 'plural'; name: string; ordinal: boolean; offset: number; options: MessageOptions }
  | { type: 'select'; name: string; options: MessageOptions }
  | { type: 'pound' }
  | { type: 'tag'; name: string; children: MessageNode[] };

export type MessageOptions = ReadonlyMap<string, MessageNode[]>;

class MessageSyntaxError extends Error {
  override readonly name = 'MessageSyntaxError';

  constructor(what: string, index: number, source: string) {
    super(`${what} at ${index} in “${source}”`);
  }
}

const SPACE = /\s*/y;
const NAME = /[A-Za-z0-9_.]+/y;
const SELECTOR = /[^\s{}]+/y;
const OFFSET = /offset:\s*(\d+)/y;
const CLOSING_TAG = /<\/([A-Za-z][A-Za-z0-9_]*)>/y;
const OPENING_TAG = /<([A-Za-z][A-Za-z0-9_]*)(\s*\/)?>/y;

type Place = { inPlural: boolean; inBranch: boolean; tag?: string };

/** The pieces of a message text. Throws a `MessageSyntaxError` at the first fault. */
export function parseMessage(source: string): MessageNode[] {
  let at = 0;

  function fail(what: string): never {
    throw new MessageSyntaxError(what, at, source);
  }

  /** Passes what the pattern matches here and gives the match. */
  function take(pattern: RegExp): RegExpExecArray | null {
    pattern.lastIndex = at;
    const found = pattern.exec(source);
    if (found) at = pattern.lastIndex;
    return found;
  }

  function flushAndRename(): string {
    take(SPACE);
    const name = take(NAME)?.[0] ?? fail('Expected a name');
    take(SPACE);
    return name;
  }

  function expect(sign: string, what = `Expected “${sign}”`): void {
    if (source[at] !== sign) fail(what);
    at += 1;
  }

  function readText(place: Place): MessageNode[] {
    const nodes: MessageNode[] = [];
    let text = '';
    const add = (node: MessageNode) => {
      if (text) nodes.push(text);
      text = '';
      nodes.push(node);
    };

    while (at < source.length) {
      const sign = source[at];
      if (sign === "'") text += readApostrophe(place.inPlural);
      else if (sign === '{') add(readArgument(place.inPlural));
      else if (sign === '}') {
        if (!place.inBranch || place.tag !== undefined) fail('Unexpected “}”');
        if (text) nodes.push(text);
        return nodes;
      } else if (sign === '#' && place.inPlural) {
        at += 1;
        add({ type: 'pound' });
      } else if (sign === '<') {
        const start = at;
        const closing = take(CLOSING_TAG);
        if (closing) {
          if (closing[1] !== place.tag) {
            at = start;
            fail(`Unexpected closing tag </${closing[1]}>`);
          }
          if (text) nodes.push(text);
          return nodes;
        }
        const opening = take(OPENING_TAG);
        if (opening) {
          const name = opening[1]!;
          add({ type: 'tag', name, children: opening[2] ? [] : readText({ ...place, tag: name }) });
        } else {
          text += sign;
          at += 1;
        }
      } else {
        text += sign;
        at += 1;
      }
    }
    if (place.tag !== undefined) fail(`Missing </${place.tag}>`);
    if (text) nodes.push(text);
    return nodes;
  }

  /** An apostrophe stands for itself unless it is doubled or quotes a sign of the syntax. */
  function readApostrophe(inPlural: boolean): string {
    const next = source[at + 1];
    at += 1;
    if (next === "'") {
      at += 1;
      return "'";
    }
    if (next !== '{' && next !== '}' && next !== '<' && !(next === '#' && inPlural)) return "'";
    let quoted = '';
    while (at < source.length) {
      if (source[at] === "'") {
        at += 1;
        if (source[at] !== "'") break;
      }
      quoted += source[at];
      at += 1;
    }
    return quoted;
  }

  function readArgument(inPlural: boolean): MessageNode {
    at += 1;
    const name = flushAndRename();
    if (source[at] === '}') {
      at += 1;
      return { type: 'arg', name };
    }
    expect(',', 'Expected “,” or “}”');
    const kind = flushAndRename();
    if (kind === 'number' || kind === 'date' || kind === 'time') {
      let style: string | undefined;
      if (source[at] === ',') {
        at += 1;
        style = flushAndRename();
      }
      expect('}');
      return style === undefined
        ? { type: 'arg', name, format: kind }
        : { type: 'arg', name, format: kind, style };
    }
    expect(',');
    if (kind === 'plural' || kind === 'selectordinal') {
      take(SPACE);
      const offset = Number(take(OFFSET)?.[1] ?? 0);
      return { type: 'plural', name, ordinal: kind === 'selectordinal', offset, options: readOptions(true) };
    }
    if (kind === 'select') return { type: 'select', name, options: readOptions(inPlural) };
    return fail(`Unknown argument type “${kind}”`);
  }

  function readOptions(inPlural: boolean): MessageOptions {
    const options = new Map<string, MessageNode[]>();
    for (;;) {
      take(SPACE);
      if (at >= source.length) fail('Unterminated choice');
      if (source[at] === '}') {
        at += 1;
        if (!options.has('other')) fail('A choice needs an “other” option');
        return options;
      }
      const selector = take(SELECTOR)?.[0] ?? fail('Expected a selector');
      take(SPACE);
      expect('{', `Expected “{” after ${selector}`);
      options.set(selector, readText({ inPlural, inBranch: true }));
      expect('}', 'Unterminated option');
    }
  }

  return readText({ inPlural: false, inBranch: false });
}

const compiled = new Map<string, MessageNode[]>();

/** The pieces of a message, parsed once. A text that does not parse is one piece: itself, shown as stored. */
export function compile(source: string): MessageNode[] {
  let nodes = compiled.get(source);
  if (!nodes) {
    try {
      nodes = parseMessage(source);
    } catch {
      nodes = [source];
    }
    compiled.set(source, nodes);
  }
  return nodes;
}

/** What is wrong with a text that a person typed, or null. */
export function messageProblem(source: string): string | null {
  try {
    parseMessage(source);
    return null;
  } catch (error) {
    return error instanceof Error ? error.message : String(error);
  }
}

/** The distinct names of the parameters that a message uses, sorted; none for one that does not parse. */
export function messageArguments(source: string): string[] {
  const names = new Set<string>();
  const walk = (nodes: readonly MessageNode[]) => {
    for (const node of nodes) {
      if (typeof node === 'string' || node.type === 'pound') continue;
      if (node.type === 'tag') walk(node.children);
      else names.add(node.name);
      if (node.type === 'plural' || node.type === 'select')
        for (const branch of node.options.values()) walk(branch);
    }
  };
  walk(compile(source));
  return [...names].sort();
}
