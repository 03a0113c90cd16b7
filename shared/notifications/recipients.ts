/** What a list of staff or report recipients accepts. The screens check the same before they add an entry. */

export const MAX_RECIPIENTS = 20;

const EMAIL_ADDRESS = /^(?!\.)(?!.*\.\.)[\w'+.-]*[\w+-]@(?:[a-z\d][a-z\d-]*\.)+[a-z]{2,}$/i;

export function isRecipientAddress(text: string): boolean {
  return text.length <= 200 && EMAIL_ADDRESS.test(text);
}

export function isRecipientNumber(text: string): boolean {
  return /^\+?[\d ]{6,20}$/.test(text);
}
