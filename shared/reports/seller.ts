import type { Translator } from '../i18n/translator.ts';

/** Who has sold what customers order on the website. Figures of the main process have it in English beside people's names. */
export const ONLINE_STORE = 'Online store';

export const sellerName = ({ tk }: Pick<Translator, 'tk'>, name: string): string =>
  name === ONLINE_STORE ? tk('reports.value.online_store') : name;
