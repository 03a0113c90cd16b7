/*
 * Checks that a ticket turned into a draft and back into terms keeps its stored times.
 */
import { expect, it } from 'vitest';
import type { TicketDetail } from '../../../../main/services/laundry/records.ts';
import { configureFormatting } from '../../../core/formatting.ts';
import { draftOf, termsPayload } from './ticketDraft.ts';

it('leaves the times of a ticket alone that nobody changed, also in the hour that comes twice', () => {
  configureFormatting({ timezone: 'America/New_York' });
  // The clock goes back that night, so the first two both read 01:30 in New York. The third has
  // seconds that must survive as well.
  const times = {
    pickup_at: '2026-11-01T05:30:00.000Z',
    delivery_at: '2026-11-01T06:30:00.000Z',
    expected_at: '2026-11-01T06:45:10.000Z',
  };
  const ticket = { ...times, intake: 'pickup', return_mode: 'delivery' } as TicketDetail;
  expect(termsPayload(draftOf(ticket), ticket)).toMatchObject(times);
});
