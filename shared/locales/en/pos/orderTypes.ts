/*
 * Collects the order types of all business profiles as English texts, with the order type itself
 * serving as the text.
 */
import { orderTypeKey } from '../../../business/labels.ts';
import { BUSINESS_PROFILES } from '../../../business/resolution.ts';
import { textsFromWords } from '../fromTables.ts';

/**
 * A profile without order types counts as an empty list and adds nothing. The key is made from the
 * order type alone and not from the profile, so profiles that share an order type share one text
 * and one translation.
 */
export const posOrderTypes = textsFromWords(BUSINESS_PROFILES.values(), (profile) =>
  (profile.pos.orderTypes ?? []).map((orderType) => [orderTypeKey(orderType), orderType]),
);
