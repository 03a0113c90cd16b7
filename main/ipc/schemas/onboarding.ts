/*
 * Checks the answers of the set-up wizard in a single schema, with the first administrator's
 * account nested inside, and derives the type of the checked answers from it.
 */
import { z } from 'zod';

import { MODULE_KEYS } from '../../../shared/business/modules.ts';
import { languageCode, pct, shortText } from './parts.ts';
import { fashionAnswers } from './settingsPatch.ts';

const text = (most: number) => z.string().max(most).nullish();

/**
 * The username is trimmed but the password isn't, so spaces in it count. The pin is text, which
 * keeps leading zeros.
 */
const administrator = z.object({
  full_name: shortText,
  username: z.string().trim().min(3).max(60),
  password: z.string().min(6, 'Password must be at least 6 characters').max(100),
  pin: z
    .string()
    .regex(/^\d{4,8}$/)
    .nullish(),
});

/** The answers of the set-up wizard. */
export function onboardingInput() {
  // `partialRecord` lets `modules` name just some of the keys; a plain record over an enum would
  // demand them all.
  return z.object({
    language: languageCode.optional(),
    locale: languageCode.optional(),
    business_name: shortText,
    business_type: z.string().min(2).max(40),
    address: text(500),
    phone: text(40),
    email: text(160),
    country: text(80),
    currency: z.string().min(2).max(5),
    currency_symbol: text(6),
    tax_rate: pct.nullish(),
    tax_inclusive: z.boolean().optional(),
    branch_name: text(120),
    branch_code: text(20),
    admin: administrator,
    seed_demo: z.boolean().optional(),
    modules: z.partialRecord(z.enum(MODULE_KEYS), z.boolean()).optional(),
    fashion: fashionAnswers().optional(),
  });
}

export type OnboardingInput = z.output<ReturnType<typeof onboardingInput>>;
