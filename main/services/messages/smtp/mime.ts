import { encodeBase64, type TransportMessage } from '../transport.ts';
import type { SmtpConfig } from './config.ts';

const CRLF = '\r\n';
/** Mail servers refuse a longer line. */
const LONGEST_LINE_BYTES = 998;

type Message = Pick<TransportMessage, 'recipient' | 'subject' | 'body' | 'html' | 'attachment'>;

/** The headers and the body of an e-mail, with CR LF between all lines. */
export function buildMimeMessage(config: SmtpConfig, message: Message): string {
  const stamp = Date.now().toString(36);
  const text = textPart(message.body);
  const content = message.html
    ? multipart('alternative', `zvl-alt-${stamp}`, [text, htmlPart(message.html)])
    : text;
  return [
    `From: ${sender(config)}`,
    `To: ${singleLine(message.recipient)}`,
    foldHeader(`Subject: ${singleLine(message.subject ?? 'Notification')}`),
    `Date: ${new Date().toUTCString()}`,
    'MIME-Version: 1.0',
    ...(message.attachment
      ? [...multipart('mixed', `zvl-${stamp}`, [content, attachmentPart(message.attachment)]), '']
      : content),
  ].join(CRLF);
}

/** A line break inside a value would start a header or a command of the writer's choosing. */
export function singleLine(text: string): string {
  return text.replace(/\r\n?|\n/g, ' ');
}

function foldBase64(base64: string): string {
  return base64.match(/.{1,76}/g)?.join(CRLF) ?? '';
}

function sender({ from_name, from_address }: SmtpConfig): string {
  const address = singleLine(from_address);
  if (!from_name) return address;
  const name = singleLine(from_name);
  // Unquoted, "Bello, Musa & Co" reads as two senders.
  const quoted = /[()<>[\]:;@\\,."]/.test(name) ? `"${name.replace(/["\\]/g, '\\$&')}"` : name;
  return `${quoted} <${address}>`;
}

function isTooLong(line: string): boolean {
  return Buffer.byteLength(line) > LONGEST_LINE_BYTES;
}

/** Continues an overlong header on further lines, at a space where there is one. */
function foldHeader(line: string): string {
  if (!isTooLong(line)) return line;
  return (line.match(/.{1,200}(?= |$)|.{1,200}/gsu) ?? []).map((piece) => piece.trim()).join(`${CRLF} `);
}

function textPart(body: string): string[] {
  const type = 'Content-Type: text/plain; charset=utf-8';
  const lines = body.split(/\r\n?|\n/);
  return lines.some(isTooLong) ? base64Part(type, lines.join(CRLF)) : [type, '', ...lines];
}

function htmlPart(html: string): string[] {
  return base64Part('Content-Type: text/html; charset=utf-8', html);
}

function attachmentPart({ name, mime, content }: NonNullable<Message['attachment']>): string[] {
  const file = singleLine(name).replace(/["\\]/g, '_');
  return base64Part(
    `Content-Type: ${singleLine(mime)}; name="${file}"`,
    content,
    `Content-Disposition: attachment; filename="${file}"`,
  );
}

function base64Part(type: string, content: string, ...headers: string[]): string[] {
  return [type, 'Content-Transfer-Encoding: base64', ...headers, '', foldBase64(encodeBase64(content))];
}

function multipart(kind: 'alternative' | 'mixed', boundary: string, parts: readonly string[][]): string[] {
  return [
    `Content-Type: multipart/${kind}; boundary="${boundary}"`,
    '',
    ...parts.flatMap((part) => [`--${boundary}`, ...part]),
    `--${boundary}--`,
  ];
}
