/*
 * Draws one page of a dialog inside a shell window and hands back what the person answered. The
 * page description goes out as JSON beside the source text of the drawing function, and the answer
 * returns as a JSON string, so both have to survive that form. Each page replaces the whole body,
 * which lets one window show several pages in turn. The document at the end supplies the empty
 * body and the styles for the class names set while drawing.
 */
import { DOCUMENT_FONTS_FILE, FALLBACK_FONTS } from '../../../shared/printing/fallbackFonts.ts';
import type { ShellWindow } from './window.ts';

/** One page of a dialog of ours. */
export interface DialogPage {
  /** Of the window; the heading when left out. */
  title?: string;
  /** What its texts are in; English when left out. */
  language?: { lang: string; dir: 'ltr' | 'rtl' };
  kind: 'info' | 'question' | 'warning' | 'error';
  heading: string;
  detail?: string;
  /**
   * A button's position here is the number that the result reports and that the two settings below
   * point to.
   */
  buttons: string[];
  defaultButton: number;
  cancelButton: number;
  checkbox?: string;
  /**
   * `value` is the starting text; it is selected at first, so typing replaces it.
   */
  field?: { label: string; value: string };
  /** Things to pick from; picking one answers at once. */
  entries?: string[];
}

export interface DialogResult {
  /**
   * Is -1 when an entry was picked instead of a button; `entry` is set then.
   */
  button: number;
  checked: boolean;
  /**
   * Empty when the page has no field. When an entry is picked it still carries whatever the field
   * held.
   */
  text: string;
  entry?: string;
}

export async function showDialogPage(window: ShellWindow, page: DialogPage): Promise<DialogResult> {
  const { lang, dir } = page.language ?? { lang: 'en', dir: 'ltr' };
  // Only `lang` and `dir` are copied, because drawing assigns everything in `language` to the root
  // element. A fuller object, such as a translator, can therefore be passed as the language.
  const drawn = JSON.stringify({ ...page, language: { lang, dir } });
  // The function's source is spliced in and called with the page's own `document`. Its promise
  // settles only on an answer, so callers have to deal with a window that closes first.
  return JSON.parse(String(await window.evaluate(`(${drawDialog})(document,${drawn})`)));
}

/**
 * Declares just the DOM members that drawing touches; another one used there has to be added here
 * to pass type checking.
 */
interface Element {
  textContent: string;
  className: string;
  value: string;
  checked: boolean;
  type: string;
  htmlFor: string;
  id: string;
  onclick: () => void;
  onkeydown: (event: { key: string; preventDefault(): void }) => void;
  append(...children: (Element | string)[]): void;
  replaceChildren(...children: Element[]): void;
  setAttribute(name: string, value: string): void;
  focus(): void;
  select(): void;
}

interface Page {
  title: string;
  body: Element;
  documentElement: { scrollHeight: number; lang: string; dir: string };
  defaultView: { innerHeight: number; resizeBy(width: number, height: number): void };
  createElement(name: string): Element;
}

/** Runs in the dialog's page and is sent there as text: it may use nothing from outside itself. */
function drawDialog(document: Page, page: DialogPage): Promise<string> {
  const make = (name: string, className: string, text = '') => {
    const element = document.createElement(name);
    element.className = className;
    // As `textContent`, a file name or message with `<` in it shows literally instead of becoming
    // markup.
    element.textContent = text;
    return element;
  };
  return new Promise((resolve) => {
    // Both inputs exist even when the page shows neither, so `answer` can read them
    // unconditionally: the text is then empty and the box unchecked.
    const field = make('input', 'field');
    const box = make('input', 'box');
    // A promise settles once, so the first answer counts and later clicks or keys change nothing.
    const answer = (result: { button: number; entry?: string }) =>
      resolve(JSON.stringify({ ...result, text: field.value, checked: box.checked === true }));

    const dialog = make('main', page.kind);
    dialog.setAttribute('role', 'alertdialog');
    dialog.setAttribute('aria-labelledby', 'heading');
    const heading = make('h1', '', page.heading);
    heading.id = 'heading';
    dialog.append(heading);
    if (page.detail) dialog.append(make('p', '', page.detail));

    if (page.entries) {
      const list = make('div', 'entries');
      for (const entry of page.entries) {
        // Relies on the form in which folders are listed: `letters/` and `..` are styled as
        // folders, `letter.pdf` as a file.
        const choice = make('button', entry.endsWith('/') || entry === '..' ? 'folder' : 'file', entry);
        choice.onclick = () => answer({ button: -1, entry });
        list.append(choice);
      }
      dialog.append(list);
    }
    if (page.field) {
      const label = make('label', 'named', page.field.label);
      field.value = page.field.value;
      // The input goes inside its label, which ties the two together without an id. It must follow
      // the label's text, since setting `textContent` later would remove it.
      label.append(field);
      dialog.append(label);
    }
    if (page.checkbox) {
      const label = make('label', 'checked');
      box.type = 'checkbox';
      label.append(box, page.checkbox);
      dialog.append(label);
    }

    const row = make('footer', '');
    // Where Enter should cancel, no button stands out: the other one is what the person came for.
    const main =
      page.buttons.length > 1 && page.defaultButton === page.cancelButton ? -1 : page.defaultButton;
    const buttons = page.buttons.map((text, number) => {
      // With two buttons and 0 as both default and cancel, `main` is -1 and no button matches. A
      // lone button with 0 for both still stands out.
      const button = make('button', number === main ? 'default' : '', text);
      button.onclick = () => answer({ button: number });
      row.append(button);
      return button;
    });
    dialog.append(row);
    document.title = page.title ?? page.heading;
    Object.assign(document.documentElement, page.language);
    document.body.replaceChildren(dialog);
    // Can only be measured once the dialog is in the body. Content 460 pixels high in a view of
    // 380 makes the window 80 taller; shorter content leaves the size alone.
    const hidden = document.documentElement.scrollHeight - document.defaultView.innerHeight;
    if (hidden > 0) document.defaultView.resizeBy(0, hidden);
    // Keys bubble up to the body, so Escape works wherever the focus is. Assigning the handler
    // replaces the one from the previous page in this window.
    document.body.onkeydown = (event) => {
      if (event.key === 'Escape') answer({ button: page.cancelButton });
    };
    // Enter in the field counts as the default button; a focused button already reacts to Enter by
    // being clicked.
    field.onkeydown = (event) => {
      if (event.key === 'Enter') answer({ button: page.defaultButton });
    };
    // Without a field the default button gets the focus, even when it isn't highlighted, so Enter
    // presses it. A number outside the list focuses nothing.
    if (page.field) {
      field.focus();
      field.select();
    } else buttons[page.defaultButton]?.focus();
  });
}

/**
 * The class names must match those set in `drawDialog`; the page's kind is the class of `main` and
 * brings the "!" badge for warnings and errors. A page with entries is fixed to the height of the
 * view, so a long list scrolls inside its frame instead of stretching the window.
 */
export const DIALOG_DOCUMENT = `<!doctype html><html lang="en"><meta charset="utf-8"><title>Zorvaline</title>
<meta name="color-scheme" content="light dark"><link rel="stylesheet" href="/${DOCUMENT_FONTS_FILE}"><style>
:root{--ground:light-dark(#ffffff,#16191e);--ink:light-dark(#14171c,#f4f5f7);--soft:light-dark(#555e6d,#a3abb9);
--line:light-dark(#d5d9df,#343a44);--accent:light-dark(#0f7a3d,#94ffb4);--on-accent:light-dark(#fff,#11141a)}
*{box-sizing:border-box}
body{margin:0;background:var(--ground);color:var(--ink);font:15px/1.5 system-ui,sans-serif,${FALLBACK_FONTS}}
.field,.entries button{unicode-bidi:plaintext}
main{display:flex;flex-direction:column;gap:14px;min-height:100vh;padding:26px 28px 22px}
main:has(.entries){height:100vh}
h1{margin:0;font-size:18px;line-height:1.35;text-wrap:pretty}
main.warning h1::before,main.error h1::before{content:"!";display:inline-grid;place-items:center;width:24px;height:24px;
margin-inline-end:10px;border-radius:50%;background:#b45309;color:#fff;font-size:15px}
main.error h1::before{background:#b91c1c}
p{margin:0;color:var(--soft);white-space:pre-wrap;overflow-wrap:anywhere}
.named{display:grid;gap:6px;font-weight:600}
.field{width:100%;min-height:44px;padding:8px 12px;border:1px solid var(--line);border-radius:8px;
background:transparent;color:inherit;font:inherit;font-weight:400}
.checked{display:flex;gap:10px;align-items:center;min-height:44px}.box{width:20px;height:20px;accent-color:var(--accent)}
.entries{flex:1 1 0;min-height:80px;overflow:auto;border:1px solid var(--line);border-radius:8px;padding:4px}
.entries button{display:block;width:100%;border:0;text-align:start;font-weight:400}
.entries .folder{font-weight:600}
footer{display:flex;flex-wrap:wrap;gap:10px;justify-content:flex-end;margin-top:auto;padding-top:8px}
button{min-height:44px;padding:8px 18px;border:1px solid var(--line);border-radius:8px;background:transparent;
color:inherit;font:inherit;font-weight:600;cursor:pointer}
button:hover{border-color:var(--soft)}
button.default{background:var(--accent);border-color:var(--accent);color:var(--on-accent)}
:focus-visible{outline:3px solid color-mix(in srgb,var(--accent) 55%,transparent);outline-offset:2px}
</style><body></body></html>`;
