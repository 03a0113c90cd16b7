import { expect, test } from 'vitest';

import { redact } from './redact.ts';

test.each([
  ['Authorization: Bearer abc.def-123', 'Authorization: [redacted]'],
  ['authorization: Basic dXNlcjpwYXNz, next', 'authorization: [redacted], next'],
  ['sent "Bearer abcdefghijklmnop" again', 'sent "Bearer [redacted]" again'],
  ['{"api_key":"one, two & three","id":7}', '{"api_key":"[redacted]","id":7}'],
  [
    String.raw`"{\"password\":\"a \\\"b\\\" c\",\"id\":7}"`,
    String.raw`"{\"password\":\"[redacted]\",\"id\":7}"`,
  ],
  ['/login?password=hunter2&page=3', '/login?password=[redacted]&page=3'],
  ['https://ada:s3cret@shop.example/x', 'https://ada:[redacted]@shop.example/x'],
  ['client_secret = "cut off', 'client_secret = "[redacted]"'],
  ['the token was missing', 'the token was missing'],
])('%s', (text, expected) => {
  expect(redact(text)).toBe(expected);
});
