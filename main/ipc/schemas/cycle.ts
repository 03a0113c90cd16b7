/*
 * Describes the input for message transports, the outbox, scheduled reports, end-of-day reports
 * and support requests. Channels, report parameters and recipients are defined once and reused by
 * the calls that need them. A schedule has rules that span several fields, so it is built by a
 * function of its own, which adds them after the single fields are described.
 */
import { z } from 'zod';

import {
  calendarDay,
  empty,
  id,
  name,
  optionalId,
  page,
  recipientAddresses,
  recipientNumbers,
} from './parts.ts';

const ownChannel = z.enum(['email', 'whatsapp', 'sms']);
/**
 * Parameter names are limited to 40 characters, but their values may be anything, so the code that
 * uses a value has to check it first.
 */
const reportParams = z.record(z.string().max(40), z.unknown()).optional();
/**
 * Spread into schedules and into notifications.testEndOfDay. Both lists are optional here; the
 * rule that one of them must be filled belongs to the schedule.
 */
const recipients = {
  email_recipients: recipientAddresses.optional(),
  whatsapp_numbers: recipientNumbers.optional(),
};

function schedule() {
  // A weekly schedule tests for a number because day 0 is valid and would count as false; a
  // monthly one can test the value itself, as its days start at 1. So weekly with day 0 passes and
  // weekly with null fails. Two empty lists of recipients fail like two missing ones, since a
  // length of 0 is false, and that error is shown on the email field. The time needs two digits
  // for the hour: '09:30' passes, '9:30' and '24:00' don't.
  return z
    .object({
      id: optionalId,
      name,
      report_key: z.string().trim().min(1).max(60),
      params: reportParams,
      frequency: z.enum(['daily', 'weekly', 'monthly']),
      day_of_week: z.int().min(0).max(6).nullish(),
      day_of_month: z.int().min(1).max(31).nullish(),
      time_of_day: z.string().regex(/^([01]\d|2[0-3]):[0-5]\d$/, 'Use a time in HH:MM format'),
      ...recipients,
      is_active: z.boolean().optional(),
    })
    .refine(({ frequency, day_of_week }) => frequency !== 'weekly' || typeof day_of_week === 'number', {
      path: ['day_of_week'],
      message: 'Choose which day of the week to send on',
    })
    .refine(({ frequency, day_of_month }) => frequency !== 'monthly' || day_of_month, {
      path: ['day_of_month'],
      message: 'Choose which day of the month to send on',
    })
    .refine(
      ({ email_recipients, whatsapp_numbers }) => email_recipients?.length || whatsapp_numbers?.length,
      {
        path: ['email_recipients'],
        message: 'Add at least one email address or WhatsApp number',
      },
    );
}

/**
 * A transport's password belongs in secret, never in config, which is stored in the clear. Each
 * config key may be left out, and secure can arrive as a boolean or as the text 'true' or 'false',
 * unconverted, so a plain truth test would take 'false' for true. Support context is limited to 20
 * entries as well as in the length of each.
 */
export const cycleSchemas = {
  'notifications.config': () => empty,
  'notifications.saveTransport': () =>
    z.object({
      channel: ownChannel,
      is_enabled: z.boolean().optional(),
      // Other keys are dropped: the configuration is stored and audited in the clear.
      config: z
        .object({
          host: z.string().max(255),
          port: z.int().min(1).max(65_535),
          secure: z.union([z.boolean(), z.enum(['true', 'false'])]),
          username: z.string().max(255),
          from_address: z.string().max(200),
          from_name: z.string().max(200),
          endpoint: z.string().max(1000),
          sender: z.string().max(40),
        })
        .partial(),
      secret: z.string().max(4096).nullish(),
    }),
  'notifications.sendTest': () =>
    z.object({ channel: ownChannel, recipient: z.string().trim().min(1).max(200) }),
  'notifications.outbox': () =>
    page
      .pick({ page: true, pageSize: true })
      .extend({ status: z.enum(['queued', 'sending', 'sent', 'failed']).nullish() }),
  'notifications.retryOutbox': () => empty,
  'push.test': () => empty,

  'notifications.schedules': () => empty,
  'notifications.saveSchedule': schedule,
  'notifications.deleteSchedule': () => z.object({ id }),
  'notifications.runSchedule': () => z.object({ id }),
  'notifications.previewEndOfDay': () => z.object({ params: reportParams, date: calendarDay.optional() }),
  'notifications.testEndOfDay': () =>
    z.object({ name, params: reportParams, ...recipients, date: calendarDay.optional() }),
  'notifications.reportRuns': () => z.object({ schedule_id: optionalId, limit: z.int().nullish() }),

  // The service refuses blank texts in its own words, and shortens long ones.
  'support.submit': () =>
    z.object({
      area: z.string().max(200).nullish(),
      subject: z.string().max(2000),
      body: z.string().max(50_000),
      contact: z.string().max(500).nullish(),
      context: z
        .record(z.string().max(40), z.string().max(2000))
        .refine((context) => Object.keys(context).length <= 20)
        .nullish(),
    }),
  'support.list': () => page.extend({ status: z.enum(['open', 'resolved']).nullish() }),
  'support.resolve': () => z.object({ id, resolution: z.string().max(50_000).nullish() }),
};
