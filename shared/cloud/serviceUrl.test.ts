import { expect, it } from 'vitest';
import { isAllowedServiceUrl } from './serviceUrl.ts';

it.each([
  'https://example.com/sync',
  'http://192.168.1.20:8080',
  'http://172.31.0.1',
  'http://Printer.local',
  'http://[::1]',
])('allows %s', (url) => expect(isAllowedServiceUrl(url)).toBe(true));

it.each([
  'http://example.com',
  'http://172.32.0.1',
  'http://10.0.0.1.5',
  'http://10.0.0.1.example.com',
  'http://[2001:db8::1]',
  'https://ada:secret@example.com',
  'ftp://10.0.0.1',
  'https://example.com/'.padEnd(301, 'a'),
  '',
  null,
])('refuses %s', (url) => expect(isAllowedServiceUrl(url)).toBe(false));
