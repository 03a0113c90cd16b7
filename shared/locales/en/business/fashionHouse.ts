/*
 * Builds the English texts of the fashion subtypes and default stages from the tables that define
 * them, so their wording is kept in one place.
 */
import { FASHION_SUBTYPES } from '../../../fashion/settings.ts';
import { DEFAULT_FASHION_STAGES } from '../../../fashion/stages.ts';
import { textsFrom, textsFromWords } from '../fromTables.ts';

/**
 * Keys are made from each subtype's key and each stage's code, so renaming one of those also
 * renames its text key, and translations under the old key no longer match.
 */
export const fashionHouse = {
  ...textsFrom(FASHION_SUBTYPES, (subtype) => [
    [`business.fashion_subtype.${subtype.key}.label`, subtype.label],
    [`business.fashion_subtype.${subtype.key}.hint`, subtype.hint],
  ]),
  ...textsFromWords(DEFAULT_FASHION_STAGES, (stage) => [
    [`business.fashion_stage.${stage.code}`, stage.label],
  ]),
} as const;
