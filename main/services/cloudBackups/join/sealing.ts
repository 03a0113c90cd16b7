import { createPrivateKey, createPublicKey, diffieHellman, generateKeyPairSync } from 'node:crypto';

import { msg } from '../../../../shared/i18n/descriptor.ts';
import { AppError } from '../../../errors.ts';
import { encryptBackup, sha256Hex } from '../backupFile.ts';

/** The two computers agree on a secret by X25519, so the cloud service passes on a copy that it cannot open. */

/** The private key is PKCS#8 in base64; the public key is its 32 raw bytes in base64url. */
export function newKeyPair(): { private_key: string; public_key: string } {
  const { privateKey, publicKey } = generateKeyPairSync('x25519');
  return {
    private_key: privateKey.export({ type: 'pkcs8', format: 'der' }).toString('base64'),
    public_key: publicKey.export({ format: 'jwk' }).x!,
  };
}

export function sharedSecret(ownPrivateKey: string, otherPublicKey: string): Buffer {
  try {
    return diffieHellman({
      privateKey: createPrivateKey({
        key: Buffer.from(ownPrivateKey, 'base64'),
        type: 'pkcs8',
        format: 'der',
      }),
      publicKey: createPublicKey({ key: { kty: 'OKP', crv: 'X25519', x: otherPublicKey }, format: 'jwk' }),
    });
  } catch {
    throw new AppError('backup_key', msg('errors.join.bad_key'));
  }
}

/** Encrypts the database file `source` into `file`, for the computer that asked. */
export async function sealForJoin(source: string, file: string, ask: { uuid: string; public_key: string }) {
  const { private_key, public_key } = newKeyPair();
  const material = sharedSecret(private_key, ask.public_key);
  await encryptBackup(source, file, { mode: 'device', material, info_id: `join:${ask.uuid}` });
  return { file, sha256: await sha256Hex(file), sender_public_key: public_key };
}
