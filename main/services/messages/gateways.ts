/** The two transports that post JSON to an address of the business's own account: WhatsApp and SMS. */

import { internationalNumber } from '../../../shared/customers/contact.ts';
import { errorText } from '../../errors.ts';
import { redact } from '../../platform/redact.ts';
import {
  ANSWER_TIMEOUT_MS,
  isOfflineError,
  type MessageTransport,
  offlineError,
  offlineErrorFor,
  type TransportMessage,
  withoutSecret,
} from './transport.ts';

type GatewayOptions = { timeoutMs?: number };
type Gateway = GatewayOptions & { name: string; endpoint: string; token: string };

export class WhatsAppCloudTransport implements MessageTransport {
  readonly channel = 'whatsapp';
  #gateway: Gateway;
  #callingCode: string | null;

  constructor(
    { endpoint, callingCode }: { endpoint: string; callingCode: string | null },
    token: string,
    options: GatewayOptions = {},
  ) {
    this.#gateway = { name: 'WhatsApp', endpoint, token, ...options };
    this.#callingCode = callingCode;
  }

  send(message: TransportMessage): Promise<void> {
    return post(this.#gateway, {
      messaging_product: 'whatsapp',
      recipient_type: 'individual',
      to: internationalNumber(message.recipient, this.#callingCode) || message.recipient.replace(/\D/g, ''),
      type: 'text',
      text: { preview_url: false, body: textOf(message, '\n\n', 4000) },
    });
  }
}

export class SmsGatewayTransport implements MessageTransport {
  readonly channel = 'sms';
  #gateway: Gateway;
  #sender: string;

  constructor(
    { endpoint, sender }: { endpoint: string; sender: string },
    token: string,
    options: GatewayOptions = {},
  ) {
    this.#gateway = { name: 'The SMS gateway', endpoint, token, ...options };
    this.#sender = sender;
  }

  send(message: TransportMessage): Promise<void> {
    const text = textOf(message, ': ', 918);
    // Gateways differ in where they look for the text and the key, so both are sent twice.
    return post(this.#gateway, {
      to: message.recipient.replace(/[^\d+]/g, ''),
      from: this.#sender || undefined,
      sms: text,
      message: text,
      api_key: this.#gateway.token,
    });
  }
}

function textOf({ subject, body }: TransportMessage, separator: string, longest: number): string {
  const text = [subject, body].filter(Boolean).join(separator).slice(0, longest);
  // The cut may fall inside an emoji.
  return text.replace(/\p{Surrogate}$/u, '');
}

async function post(
  { name, endpoint, token, timeoutMs = ANSWER_TIMEOUT_MS }: Gateway,
  body: object,
): Promise<void> {
  const signal = AbortSignal.timeout(timeoutMs);
  const response = await fetch(endpoint, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
    body: JSON.stringify(body),
    // A followed redirect would be a GET without the body, and its 200 would count as sent.
    redirect: 'manual',
    signal,
  }).catch((error) => {
    // `fetch` quotes a header or an address that it can't use.
    const words = redact(withoutSecret(errorText(error), token));
    const offline = signal.aborted || isOfflineError(error);
    throw offline ? offlineError(new URL(endpoint).host, error, words) : new Error(words);
  });

  const offline = offlineErrorFor(response.status);
  if (response.ok || offline) {
    await response.body?.cancel().catch(() => {});
    if (offline) throw offline;
    return;
  }
  const answer = await response.text().catch(() => '');
  const detail = withoutSecret(answer, token).slice(0, 200).trim() || `status ${response.status}`;
  throw new Error(`${name} refused the message: ${detail}`);
}
