/*
 * Describes a stored wording as the translation screens get it, and what each wording and language
 * channel answers.
 */
import type { OverrideMap } from '../../../shared/i18n/translator.ts';
import type { AppSettings } from '../../../shared/settings/settings.ts';
import type { SessionUser } from '../../../shared/users/session.ts';

/** The shop's wording of one message, or the mark that somebody has reviewed it. */
export type WordingRow = {
  lang: string;
  key: string;
  /**
   * Null when the wording was cleared and only the review mark is left.
   */
  text: string | null;
  reviewed: boolean;
  updated_by: number | null;
  updated_at: string;
  updated_by_name: string | null;
};

/**
 * Keyed by channel name. Saving answers with a null row when neither a text nor a mark remains.
 */
export type I18nAnswers = {
  'i18n.overrides': OverrideMap;
  'i18n.list': WordingRow[];
  'i18n.save': { row: WordingRow | null };
  'i18n.reset': { ok: true };
  'i18n.import': { imported: number; skipped: number };
  'i18n.addLanguage': { settings: AppSettings };
  'i18n.removeLanguage': { settings: AppSettings };
  'auth.setLanguage': { session: SessionUser | null };
};
