import type { ReceiptContact } from '../../../main/services/sales/records.ts';
import { internationalNumber } from '../../../shared/customers/contact.ts';

/** Opens a chat with a number, or asks whom to write to without one. */
const CHAT = 'https://wa.me/';

export function whatsAppLink(contact: Pick<ReceiptContact, 'phone' | 'calling_code' | 'text'>): string {
  const number = internationalNumber(contact.phone ?? '', contact.calling_code);
  return `${CHAT}${number}?text=${encodeURIComponent(contact.text)}`;
}
