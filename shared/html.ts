/**
 * The one way to write HTML outside the screens: html`<p>${name}</p>` escapes whatever it is given, except other
 * `Html`. Always quote attribute values. `String(page)` gives the finished text.
 */
export function html(parts: TemplateStringsArray, ...values: HtmlContent[]): Html {
  return new Html(parts.reduce((text, part, i) => text + render(values[i - 1]) + part));
}

/** Lists are joined, and null, undefined and false leave nothing, so `${note && html`…`}` works. */
export type HtmlContent = Html | string | number | false | null | undefined | readonly HtmlContent[];

class Html {
  readonly #markup: string;

  constructor(markup: string) {
    this.#markup = markup;
  }

  toString(): string {
    return this.#markup;
  }
}

export type { Html };

/** For markup that the program made itself, such as a style sheet or an SVG. Never for what somebody typed. */
export function rawHtml(markup: string): Html {
  return new Html(markup);
}

/** Text that keeps its line breaks. */
export function multiline(text: string): Html {
  return new Html(esc(text).replace(/\r?\n/g, '<br>'));
}

const ENTITIES: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};

/** `html` does this itself; escaping a value first would escape it twice. */
export function esc(text: string | number | null | undefined): string {
  return String(text ?? '').replace(/[&<>"']/g, (character) => ENTITIES[character]!);
}

function render(content: HtmlContent): string {
  if (content instanceof Html) return content.toString();
  if (Array.isArray(content)) return content.map(render).join('');
  return content === false ? '' : esc(content as string | number | null | undefined);
}
