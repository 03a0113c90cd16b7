/*
 * Turns whatever is stored for the assistant into a complete settings object, and maps each part
 * of the assistant to the module it needs. Reading never depends on the stored shape: small
 * helpers reduce a wrong type to an empty object, an empty list or null, and the reader then fills
 * in the default. Each field is judged on its own, so one bad value does not discard its
 * neighbours.
 */
import type { ModuleKey } from '../business/modules.ts';
import { clamp, roundHalfUp } from '../rounding.ts';
import type { Sensitivity } from './anomalies.ts';

/**
 * A new channel must be added to `isChannel` too, or reading drops it.
 */
export type BriefChannel = 'push' | 'email' | 'whatsapp';

/** What the business chose for the assistant: complete and bounded, whatever is stored. */
export type AiPreferences = {
  /**
   * True for any truthy `consented_at`; the stored value itself is not passed on.
   */
  consented: boolean;
  features: {
    /**
     * On unless stored as exactly false. The other parts are off unless stored as exactly true, so
     * the text "true" does not switch them on.
     */
    assistant: boolean;
    brief: boolean;
    anomalies: boolean;
    forecasting: boolean;
    marketing: boolean;
    invoice_reading: boolean;
  };
  brief: {
    /** "HH:MM" */
    time: string;
    /**
     * Push is the default only when no list is stored; a list without a usable channel stays
     * empty.
     */
    channels: BriefChannel[];
    /** Who gets it by push; the usual audience when nobody is listed. */
    user_ids: number[];
    emails: string[];
    whatsapp: string[];
    /** The device that writes and sends it. */
    device_id: string | null;
  };
  anomaly_sensitivity: Sensitivity;
  /** "YYYY-MM-DD" for one year, "MM-DD" for every year. */
  holidays: { date: string; name: string }[];
  /**
   * A whole number from 1 to 60; 7 when the stored value is 0, missing or not a number.
   */
  proposal_expiry_days: number;
};

/** The module that each part of the assistant needs. */
export const PART_MODULES: Readonly<Record<keyof AiPreferences['features'], ModuleKey>> = {
  assistant: 'ai_assistant',
  brief: 'ai_intelligence',
  anomalies: 'ai_intelligence',
  forecasting: 'ai_intelligence',
  marketing: 'ai_marketing',
  invoice_reading: 'ai_marketing',
};
/**
 * The cast holds because the record's type demands exactly the keys of `features`.
 */
export const ASSISTANT_PARTS = Object.keys(PART_MODULES) as (keyof AiPreferences['features'])[];

export function aiPreferences(stored: unknown): AiPreferences {
  const ai = fieldsOf(stored);
  const features = fieldsOf(ai.features);
  const brief = fieldsOf(ai.brief);
  return {
    consented: Boolean(ai.consented_at),
    features: {
      assistant: features.assistant !== false,
      brief: features.brief === true,
      anomalies: features.anomalies === true,
      forecasting: features.forecasting === true,
      marketing: features.marketing === true,
      invoice_reading: features.invoice_reading === true,
    },
    brief: {
      time: textLike(brief.time, /^([01]\d|2[0-3]):[0-5]\d$/) ?? '07:30',
      channels: Array.isArray(brief.channels) ? brief.channels.filter(isChannel) : ['push'],
      user_ids: distinct(listOf(brief.user_ids).map(Number)).filter((id) => Number.isInteger(id) && id > 0),
      emails: addresses(brief.emails, /^[^\s@]+@[^\s@]+\.[^\s@]+$/),
      whatsapp: addresses(brief.whatsapp, /^\+?\d[\d\s-]{6,}$/),
      device_id: textLike(brief.device_id, /./s),
    },
    anomaly_sensitivity:
      ai.anomaly_sensitivity === 'low' || ai.anomaly_sensitivity === 'high'
        ? ai.anomaly_sensitivity
        : 'normal',
    holidays: listOf(ai.holidays).flatMap(holidayOf).slice(0, 100),
    proposal_expiry_days: clamp(roundHalfUp(Number(ai.proposal_expiry_days) || 7), 1, 60),
  };
}

/**
 * Lets nested fields be read without checks: null, text and numbers give an object without fields,
 * so each lookup is undefined.
 */
const fieldsOf = (value: unknown): Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null ? { ...value } : {};
const listOf = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);
/**
 * Compares by identity, so callers convert or trim first: "3" and 3 merge only once both are
 * numbers.
 */
const distinct = <T>(values: readonly T[]): T[] => [...new Set(values)];
/**
 * Returns the text unchanged or null, which lets the caller choose between a default and null.
 */
const textLike = (value: unknown, form: RegExp) =>
  typeof value === 'string' && form.test(value) ? value : null;
const isChannel = (value: unknown): value is BriefChannel =>
  value === 'push' || value === 'email' || value === 'whatsapp';

/** The first ten addresses, without those that can't be one. */
function addresses(value: unknown, form: RegExp): string[] {
  // Trimming comes before removing duplicates, so entries that differ only in outer spaces take
  // one place of the ten.
  const typed = distinct(listOf(value).map((entry) => String(entry).trim())).filter(Boolean);
  return typed.slice(0, 10).filter((entry) => form.test(entry));
}

/**
 * Gives a list of one or none, so that `flatMap` drops unusable entries before the limit of 100 is
 * applied. A missing name becomes empty text, not the word "undefined".
 */
function holidayOf(value: unknown): { date: string; name: string }[] {
  const { date, name } = fieldsOf(value);
  const day = textLike(date, /^(\d{4}-)?\d{2}-\d{2}$/);
  return day ? [{ date: day, name: String(name ?? '').slice(0, 60) }] : [];
}
