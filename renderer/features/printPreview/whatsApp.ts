import type { ReceiptContact } from '../../../main/services/sales/records.ts';

/** Opens a chat with a number, or asks whom to write to without one. */
const CHAT = 'https://wa.me/';

export function whatsAppLink(contact: Pick<ReceiptContact, 'phone' | 'calling_code' | 'text'>): string {
  const number = internationalNumber(contact.phone ?? '', contact.calling_code);
  return `${CHAT}${number}?text=${encodeURIComponent(contact.text)}`;
}

/** Digits with the calling code first; empty when the number can't be one. */
export function internationalNumber(phone: string, callingCode: string | null): string {
  const typed = phone.replace(/[^\d+]/g, '');
  const digits = typed.replaceAll('+', '');
  if (typed.startsWith('+')) return digits;
  // "00" is how many countries dial the "+".
  if (digits.startsWith('00')) return digits.slice(2);
  if (digits.startsWith('0') && callingCode) return callingCode + digits.slice(1);
  return digits.length < 10 ? '' : digits;
}
