/*
 * Gathers the English texts that depend on the kind of business into one flat object of key and
 * text. The family names are written out by hand, while the labels, descriptions, terms and note
 * presets are read from BUSINESS_PROFILES, so a new profile brings its own texts along. The
 * registry is walked three times, once for each sort of key, and values() is called anew for every
 * walk because an iterator can be used up only once.
 */
import { termKey } from '../../../business/labels.ts';
import type { BusinessFamily, BusinessProfile } from '../../../business/profiles/profile.ts';
import { BUSINESS_PROFILES } from '../../../business/resolution.ts';
import { wordKey } from '../../../i18n/wordKey.ts';
import { textsFrom, textsFromWords } from '../fromTables.ts';

/**
 * The satisfies clause ties this table to BusinessFamily: a family without a text, or a text for a
 * family that does not exist, stops the compile. With as const the keys and texts keep their
 * literal types instead of widening to string.
 */
const families = {
  'business.family.retail': 'Retail',
  'business.family.making': 'Making',
  'business.family.warehouse': 'Warehouse and distribution',
  'business.family.pharmacy': 'Pharmacy',
  'business.family.hospitality': 'Food and drink',
  'business.family.laundry': 'Laundry and tailoring',
  'business.family.repair': 'Repairs',
  'business.family.fashion': 'Fashion design',
  'business.family.service': 'Services',
  'business.family.fitness': 'Fitness',
  'business.family.general': 'General',
} as const satisfies Record<`business.family.${BusinessFamily}`, string>;

/**
 * Spread order matters, since a later entry replaces an earlier one with the same key; the job
 * cards text stands last and so wins over a derived one. A term's key is made from both the term
 * and its word, which lets two profiles call the same thing by different words. A note preset's
 * key comes from the phrase alone, so profiles that share a phrase share its key and text, and
 * rewording a phrase in a profile can change its key too.
 */
export const profiles = {
  ...families,
  ...textsFrom(BUSINESS_PROFILES.values(), (profile: BusinessProfile) => [
    [`business.profile.${profile.type}.label`, profile.label],
    [`business.profile.${profile.type}.description`, profile.description],
  ]),
  ...textsFromWords(BUSINESS_PROFILES.values(), (profile) =>
    Object.entries(profile.terminology).map(([term, word]) => [termKey(term, word), word]),
  ),
  ...textsFromWords(BUSINESS_PROFILES.values(), (profile) =>
    profile.pos.notePresets.map((phrase) => [`business.note_preset.${wordKey(phrase)}`, phrase]),
  ),
  'business.term.job.job_cards': 'Job cards',
} as const;
