import { fashionDesignProfile } from '../../business/profiles/fashionDesign.ts';
import { NAV_ITEMS } from '../../navigation/navItems.ts';
import { textsFrom, textsFromWords } from './fromTables.ts';

export const nav = {
  ...textsFrom(NAV_ITEMS, (item) => [
    [`nav.${item.key}`, item.label],
    [`nav.hint.${item.key}`, item.hint],
  ]),
  ...textsFromWords(fashionDesignProfile.nav, (item) => (item.labelKey ? [[item.labelKey, item.label]] : [])),
} as const;
