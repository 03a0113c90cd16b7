import { latinDigits } from '../typedNumbers.ts';

/** The name that a customer keeps once their personal details are erased. */
export const FORGOTTEN_NAME = 'Forgotten customer';

export function isEmailAddress(text: string): boolean {
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
}

/** What is dialled of a telephone: its digits, also those of an Arabic or Hindi keyboard, and the "+". */
export const dialled = (phone: string | null): string => latinDigits(phone ?? '').replace(/[^\d+]/g, '');

/** So many digits at the end are the same with a calling code and without: 020 555 0101 may be stored as +233 20 555 0101. */
export const OWN_DIGITS = 9;

/** What is dialled of a text that is only a telephone number or a part of one; otherwise empty. Of a whole number it is the end. */
export function typedPhone(text: string): string {
  return /^[\d\s+()./-]+$/.test(latinDigits(text)) ? dialled(text).slice(-OWN_DIGITS) : '';
}

/** Where a message to this customer goes: their e-mail address, or for any other channel their phone number. */
export function recipientFor(
  customer: { email: string | null; phone: string | null },
  channel: string,
): string | null {
  if (channel === 'email') return customer.email && isEmailAddress(customer.email) ? customer.email : null;
  const number = dialled(customer.phone);
  return number.replaceAll('+', '').length >= 7 ? number : null;
}

/** In the Ivory Coast and Benin the 0 belongs to the number, also when it is dialled from abroad. */
const KEEP_THE_ZERO: readonly string[] = ['225', '229'];

/** How WhatsApp names a telephone: digits with the calling code first; empty when the number can't be one. */
export function internationalNumber(phone: string, callingCode: string | null): string {
  const typed = dialled(phone);
  const digits = typed.replaceAll('+', '');
  if (typed.startsWith('+')) return digits;
  // "00" is how many countries dial the "+".
  if (digits.startsWith('00')) return digits.slice(2);
  if (digits.startsWith('0') && callingCode)
    return callingCode + (KEEP_THE_ZERO.includes(callingCode) ? digits : digits.slice(1));
  return digits.length < 10 ? '' : digits;
}
