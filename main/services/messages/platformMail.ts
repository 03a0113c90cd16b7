/*
 * Sends e-mail through the cloud service's relay rather than the business's own mail account. The
 * factory gives undefined unless the relay is chosen, has an address and the device has a token,
 * and callers then turn to the channel's own settings. Failures of the client are translated into
 * the transport errors, which keep a lost connection apart from a refusal.
 */
import type { ApiClient } from '../cloud/apiClient.ts';
import { ApiError } from '../cloud/apiError.ts';
import type { CloudServices } from '../cloud/cloudServices.ts';
import {
  ANSWER_TIMEOUT_MS,
  encodeBase64,
  type MessageTransport,
  offlineErrorFor,
  type TransportMessage,
  TransportOfflineError,
} from './transport.ts';

/** The cloud service's mail relay, where e-mail is to go through it and this device has a token. */
export function platformMailTransport(cloud: CloudServices): PlatformMailTransport | undefined {
  // False when e-mail doesn't go through the platform, so the check below covers that case as well
  // as a missing address.
  const url = cloud.endpoints().email === 'platform' && cloud.platformServiceUrl('email');
  if (!url || !cloud.account().token) return undefined;
  return new PlatformMailTransport(cloud.client(url, { timeoutMs: ANSWER_TIMEOUT_MS }));
}

class PlatformMailTransport implements MessageTransport {
  readonly channel = 'email';
  #client: ApiClient;

  constructor(client: ApiClient) {
    this.#client = client;
  }

  async send({ recipient, subject, body, attachment, ...page }: TransportMessage): Promise<void> {
    try {
      await this.#client.sendMail({
        to: recipient,
        subject,
        text: body,
        html: page.html,
        unsubscribe_key: page.unsubscribe_key,
        unsubscribe_label: page.unsubscribe_label,
        locale: page.locale,
        attachment: attachment && {
          name: attachment.name,
          mime: attachment.mime,
          content_base64: encodeBase64(attachment.content),
        },
      });
    } catch (error) {
      if (!(error instanceof ApiError)) throw error;
      // Status 0 is no HTTP status: there was no answer to judge the message by.
      if (error.status === 0) throw new TransportOfflineError(error.message);
      // Some statuses also count as offline. The rest become a refusal that carries the service's
      // own words.
      throw (
        offlineErrorFor(error.status) ?? new Error(`Zorvaline email refused the message: ${error.message}`)
      );
    }
  }
}
