/*
 * Puts a key-rewriting step in front of a translator's lookups; a key without a neutral text goes
 * through unchanged.
 */
import type { MessageParams } from '../i18n/descriptor.ts';
import type { Translator } from '../i18n/translator.ts';

/**
 * The fashion prefix is consumed and dropped, so 'fashion.qc.x' yields 'qc.x'. The lookahead for
 * reports consumes nothing, so 'reports.x' is captured whole.
 */
const FASHION_KEY =
  /^(?:fashion\.(?=(?:atelier|batch_status|material_type|materials|production|qc|rtw)\.)|(?=reports\.))(.+)$/;

/** A translator that reads the texts of making things from "trades.making" wherever that branch has them. */
export function neutralMaking(translator: Translator): Translator {
  function alias(key: string): string {
    const rest = FASHION_KEY.exec(key)?.[1];
    return rest && translator.has(`trades.making.${rest}`) ? `trades.making.${rest}` : key;
  }
  return {
    ...translator,
    // Goes through `tk` because `alias` returns a plain string.
    t: (key, ...[params]) => translator.tk(alias(key), params as MessageParams | undefined),
    tk: (key, params, fallback) => translator.tk(alias(key), params, fallback),
    parts: (key, params, fallback) => translator.parts(alias(key), params, fallback),
    has: (key) => translator.has(alias(key)),
    resolve: (key) => translator.resolve(alias(key)),
  };
}
