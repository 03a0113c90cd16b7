/** Direction marks, zero-width spaces and byte order marks. The joiners stay, which Persian, Hindi and emoji need. */
const INVISIBLE = /[\u200b\u200e\u200f\u202a-\u202e\u2060\u2066-\u2069\ufeff]/g;

/**
 * Messengers and mail programs copy invisible marks along with an address or a code. An email address would be refused
 * that looks right, and a code would never be found.
 */
export function installPastedText(): void {
  window.addEventListener('paste', (event) => {
    const { target, clipboardData, defaultPrevented } = event;
    if (defaultPrevented || !(target instanceof HTMLInputElement)) return;
    const text = clipboardData?.getData('text/plain') ?? '';
    const seen = text.replace(INVISIBLE, '');
    if (seen === text) return;
    event.preventDefault();
    // Unlike a new value, it keeps the cursor, the largest length and what Ctrl+Z undoes.
    document.execCommand('insertText', false, seen);
  });
}
