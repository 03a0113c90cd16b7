/*
 * Checks that a secret matches what was stored for it, and that damaged stored values match
 * nothing.
 */
import { scryptSync } from 'node:crypto';
import { expect, it } from 'vitest';
import { hashSecret, verifySecret } from './secrets.ts';

it('accepts the secret that was stored and no other', async () => {
  const stored = hashSecret('4071');
  expect(await verifySecret('4071', stored)).toBe(true);
  expect(await verifySecret('4072', stored)).toBe(false);
  // Each call draws a new salt, so equal PINs are stored differently.
  expect(hashSecret('4071')).not.toBe(stored);
});

it('reads what another installation of the program stored', async () => {
  const salt = '00112233445566778899aabbccddeeff';
  const key = scryptSync('pässword', salt, 64, { N: 16384, r: 8, p: 1 }).toString('hex');
  expect(await verifySecret('pässword', `scrypt$${salt}$${key}`)).toBe(true);
});

// 'scrypt$aa$zz' has all three parts, but zz is no hex and decodes to no bytes instead of 64.
it.each([null, '', 'scrypt', 'scrypt$aa', 'scrypt$aa$', 'scrypt$$aa', 'plain$aa$bb', 'scrypt$aa$zz'])(
  'never matches the unusable stored value %j',
  async (stored) => {
    expect(await verifySecret('', stored)).toBe(false);
  },
);
