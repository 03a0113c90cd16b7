import { useApp } from '../../core/app.ts';
import { useT } from '../../core/language.ts';

/** The trade's word for a customer inside a sentence ("guest", "patient"). The trades' words are English only. */
export function useCustomerWord(): string {
  const { t, lang } = useT();
  const word = useApp((app) => app.term('customer', 'Customer'));
  return lang === 'en' ? word.toLowerCase() : t('pos.pay.customer_term');
}

/** The same for products. `key` is the word in other languages. */
export function useProductsWord(key: 'pos.catalogue.products_term' | 'pos.layouts.products_term'): string {
  const { t, lang } = useT();
  const word = useApp((app) => app.term('products', 'Products'));
  return lang === 'en' ? word.toLowerCase() : t(key);
}
