/*
 * Pairs this till with a main till in two requests. The first, a hello, tells whether the other
 * side is a compatible main till that is open for pairing, and brings its public key. From that
 * key, a fresh key pair and the typed code, both sides derive the same keys, and each proves this
 * to the other without the code itself being sent. Only after the main till's proof matches are
 * the link record and the device key returned; nothing is stored here.
 */
import { msg } from '../../../../shared/i18n/descriptor.ts';
import { now } from '../../../db/time.ts';
import { linkedDeviceId } from '../../../platform/deviceIdentity.ts';
import { isCompatible, LanError, PRODUCT, versionMismatch } from '../protocol.ts';
import type { LanLink } from '../records.ts';
import { deriveKeys, newKeyPair, proof, sameText } from '../transport/crypto.ts';
import { fieldsOf, textOr, textsIn } from '../transport/wire.ts';
import { askHub, type HubAddress } from './http.ts';

const MAX_ANSWER_BYTES = 64 * 1024;

export type LinkRequest = HubAddress & {
  code: string;
  deviceId: string;
  deviceName: string;
  version: string;
};

/** Pairs this till with a main till by the code on its screen. */
export async function linkToHub(request: LinkRequest): Promise<{ link: LanLink; key: Buffer }> {
  const { address, port, version } = request;
  // Returning never lets it serve as a catch handler without widening the type of the awaited
  // answer.
  function unreachable(): never {
    throw new LanError(
      'lan_unreachable',
      msg('errors.lan.unreachable_address', { address: `${address}:${port}` }),
    );
  }

  // An answer that is not JSON also counts as unreachable, while a JSON null becomes an empty
  // object and fails the product check below.
  const hello = await askHub(request, { path: '/lan/hello', timeoutMs: 5000, maxBytes: MAX_ANSWER_BYTES })
    .then(({ body }): Record<string, unknown> => JSON.parse(body.toString()) ?? {})
    .catch(unreachable);
  if (hello.product !== PRODUCT) throw new LanError('lan_not_a_till', msg('errors.lan.not_a_till'));
  if (!isCompatible(hello, version)) throw versionMismatch(version, textOr(hello.version, '?'));
  const hubPublic = textOr(hello.hub_public);
  if (!hello.pairing || !hubPublic) throw pairingClosed();

  const { publicKey, privateKey } = newKeyPair();
  let keys: ReturnType<typeof deriveKeys>;
  try {
    // Spaces around the typed code are dropped, since they would lead to other keys. The two
    // public keys go in last with the main till's first, the same order as in both proofs.
    keys = deriveKeys(privateKey, hubPublic, request.code.trim(), hubPublic, publicKey);
  } catch {
    throw wrongHub();
  }
  const { status, body } = await askHub(request, {
    path: '/lan/pair',
    timeoutMs: 8000,
    maxBytes: MAX_ANSWER_BYTES,
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({
      client_public: publicKey,
      device_id: linkedDeviceId(request.deviceId, textOr(hello.hub_id)),
      // Under these it worked at the computers that this main till replaces.
      former_ids: textsIn(hello.former_hubs).map((hub) => linkedDeviceId(request.deviceId, hub)),
      device_name: request.deviceName,
      app_version: version,
      proof: proof(keys.confirm, 'client', hubPublic, publicKey),
    }),
  }).catch(unreachable);

  const answer = fieldsOf(body);
  if (status === 401) {
    // A missing count becomes NaN, which is falsy like 0, so both give the message that pairing
    // has closed. With 2 left, the person is told that 2 tries remain.
    const left = Number(answer.attempts_left);
    const message = left ? msg('errors.lan.wrong_code', { left }) : msg('errors.lan.wrong_code_closed');
    throw new LanError('lan_wrong_code', message);
  }
  if (status !== 200 || typeof answer.device_ref !== 'number' || !answer.proof) throw pairingClosed();
  // The main till can compute this only from the same confirm key, so a match shows that it knows
  // the code too. The word 'hub' sets it apart from the 'client' proof sent above, which would not
  // pass if it were sent back.
  if (!sameText(textOr(answer.proof), proof(keys.confirm, 'hub', hubPublic, publicKey))) throw wrongHub();
  const link = {
    address,
    port,
    hub_id: textOr(answer.hub_id, textOr(hello.hub_id)),
    hub_name: textOr(answer.hub_name, textOr(hello.name, 'Main till')),
    device_ref: answer.device_ref,
    linked_at: now(),
  };
  // The confirm key served only for the proofs; the device key is the one to keep for the link.
  return { link, key: keys.device };
}

function pairingClosed(): LanError {
  return new LanError('lan_pairing_closed', msg('errors.lan.pairing_closed'));
}

function wrongHub(): LanError {
  return new LanError('lan_wrong_hub', msg('errors.lan.wrong_hub'));
}
