import type { TransportConfig } from '../records.ts';

export type SmtpConfig = {
  host: string;
  port: number;
  /** TLS from the start. Otherwise the connection is upgraded when the server offers STARTTLS. */
  secure: boolean;
  /** Empty for a server that needs no login. */
  username: string;
  from_address: string;
  from_name?: string;
};

export function describeSmtpConfig(config: TransportConfig): SmtpConfig {
  const port = Number(config.port ?? 587);
  return {
    host: config.host ?? '',
    port,
    secure: String(config.secure) === 'true' || port === 465,
    username: config.username ?? '',
    from_address: config.from_address ?? '',
    ...(config.from_name && { from_name: config.from_name }),
  };
}
