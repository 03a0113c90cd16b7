/** The name that a customer keeps once their personal details are erased. */
export const FORGOTTEN_NAME = 'Forgotten customer';

export function isEmailAddress(text: string): boolean {
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);
}

/** Where a message to this customer goes: their e-mail address, or for any other channel their phone number. */
export function recipientFor(
  customer: { email: string | null; phone: string | null },
  channel: string,
): string | null {
  if (channel === 'email') return customer.email && isEmailAddress(customer.email) ? customer.email : null;
  const number = customer.phone?.replace(/[^\d+]/g, '') ?? '';
  return number.replaceAll('+', '').length >= 7 ? number : null;
}
