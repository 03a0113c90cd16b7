import { expect, it } from 'vitest';
import { isNewerPlatformConfig, resolveDownloads } from './platform.ts';

it('offers only safe download links, and always the web application', () => {
  const downloads = {
    web: 'https://',
    windows: 'https://example.com/setup.exe',
    macos: 'http://example.com/a.dmg',
    ios: 'https://me:secret@example.com',
    android: 7,
  };
  expect(resolveDownloads({ downloads }, 'https://app.example.com')).toEqual({
    web: 'https://app.example.com',
    windows: 'https://example.com/setup.exe',
    macos: null,
    ios: null,
    android: null,
  });
});

it('replaces a configuration by a higher version, or a later issue of the same', () => {
  const current = { version: 4, issued_at: '2025-06-01T00:00:00Z' };
  const newer = (version: number, issued_at: string) =>
    isNewerPlatformConfig({ version, issued_at }, current);
  expect([newer(3, '2026-01-01'), newer(4, '2026-01-01'), newer(4, 'soon'), newer(5, '2020-01-01')]).toEqual([
    false,
    true,
    false,
    true,
  ]);
});
