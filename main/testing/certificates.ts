import { getCACertificates, setDefaultCACertificates } from 'node:tls';
import { generate } from 'selfsigned';

export type Certificate = { key: string; cert: string };

/** A self-signed certificate, for 127.0.0.1 unless a host is named. Nobody trusts it until `trust` is called. */
export async function makeCertificate(host?: string): Promise<Certificate> {
  const altNames = [host ? ({ type: 2, value: host } as const) : ({ type: 7, ip: '127.0.0.1' } as const)];
  const made = await generate([{ name: 'commonName', value: `Test ${crypto.randomUUID()}` }], {
    keyType: 'ec',
    algorithm: 'sha256',
    extensions: [{ name: 'subjectAltName', altNames }],
  });
  return { key: made.private, cert: made.cert };
}

/** Makes this process trust the certificates. Returns the function that undoes it. */
export function trust(...certificates: Certificate[]): () => void {
  const before = getCACertificates();
  setDefaultCACertificates(certificates.map(({ cert }) => cert));
  return () => setDefaultCACertificates(before);
}
